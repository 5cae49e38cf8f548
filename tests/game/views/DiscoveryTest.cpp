/*
 * Exercises the label that announces a newly discovered thing: which of its texts is used, when an
 * announcement becomes visible, and how labels of neighbouring things are laid out. The fixture
 * adds a camera and one label of its own to the running world. The first test drives that label
 * directly, while the others go through the controllers and count what is shown. They switch the
 * fixture's label off first, so that it does not enter their counts.
 */
#include "wiki/ui/Discovery.h"

#include "app/AppManager.h"
#include "engine/render/Camera.h"
#include "game/views/marks/GameLabels.h"
#include "tests/support/EffectsTest.h"
#include "wiki/KnownEntitiesController.h"

using namespace Game;
using namespace testing;

namespace {

struct Discovery : EffectsTest {
    void Announce(EntityType type) {
        label.Reset();
        label.SetTarget(board.First(type));
        label.Play(GameLabel::discovered, "New");
    }

    Camera& camera = object.AddChild("camera").Add<Camera>();
    GameLabelView& label = Template::Get("DiscoveryLabel").Instantiate<GameLabelView>(World().Object());
};

TEST_F(Discovery, OneTextShowsWhichSuitsTheSizeAndNothingFliesWithoutAButton) {
    // The expected value is the name of the object that holds the text: the house needs the large
    // variant, the small thing the ordinary one.
    for (const auto& [type, text] : {std::pair("house", "largeText"), {"a", "text"}}) {
        Announce(EntityType(type));
        EXPECT_EQ(label.textField->Object().name, text);
        // Counting over the whole tree of the label catches a second variant left enabled beside
        // the chosen one.
        EXPECT_EQ(std::ranges::count_if(label.Object().GetInTree<Label>(), &Label::IsEnabled), 1);
    }
    EXPECT_EQ(Made<TraversingDiscoveredEntity>(), 0);
}

TEST_F(Discovery, WhatTheMistStillHidesIsAnnouncedWhenItIsSeen) {
    GameEntity& hidden = board.First("b");
    label.Object().SetActive(false);
    hidden.view->SetVisible(false);
    App::AppManager::knownEntitiesController->AnnounceEvent.Raise(hidden);
    Wait(1);
    EXPECT_THAT(Shown<GameLabelView>(), IsEmpty());
    hidden.view->SetVisible(true);
    // The announcement is not raised again here. It has to have been kept while the thing was
    // hidden, and one frame after showing is enough for it.
    Step();
    EXPECT_THAT(Shown<GameLabelView>(), SizeIs(1));
}

TEST_F(Discovery, LabelsOfNeighboursStandAboveEachOther) {
    for (GameEntity* entity : World().contentLayer->GetEntities(EntityType("a")))
        World().Get<GameEntityLabelsController>()->ShowLabel(GameLabel::discovered, *entity,
                                                             "New: A thing with a long name");
    label.Object().SetActive(false);
    Wait(0.7);  // they have stopped wobbling

    const std::vector<GameLabelView*> labels = Shown<GameLabelView>();
    ASSERT_EQ(labels.size(), 2u);
    const auto area = [](GameLabelView* shown) {
        Label& text = *shown->textField;
        // The box is built from the width the text would like and its font size, halved around the
        // centre, then carried into world space so that both labels are compared in the same
        // coordinates.
        const Vector2 half = Vector2(text.PreferredSize(0), text.style.size) / 2.f;
        return Transformed({-half, half}, text.Object().LocalToWorld());
    };
    EXPECT_FALSE(area(labels[0]).Overlaps(area(labels[1])));
}

}  // namespace
