#include "game/views/effects/Discovery.h"

#include "app/GameTime.h"
#include "engine/render/Camera.h"
#include "game/views/marks/GameLabels.h"
#include "tests/support/EffectsTest.h"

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
    std::vector<EntityType> arrived;
    Subscription listening =
        WikiButtonPlace::Current().ArrivedEvent.Subscribe([this](EntityType type) { arrived.push_back(type); });
};

TEST_F(Discovery, OneTextShowsWhichSuitsTheSizeAndNothingFliesWithoutAButton) {
    for (const auto& [type, text] : {std::pair("house", "largeText"), {"a", "text"}}) {
        Announce(EntityType(type));
        EXPECT_EQ(label.textField->Object().name, text);
        EXPECT_EQ(std::ranges::count_if(label.Object().GetInTree<Label>(), &Label::IsEnabled), 1);
    }
    EXPECT_EQ(Made<TraversingDiscoveredEntity>(), 0);
}

TEST_F(Discovery, ThePictureReachesTheButtonWhateverBecomesOfEntityCameraAndTime) {
    const Vector2 button(60, 500);
    WikiButtonPlace::Current().screenPoint = button;
    Announce("b");
    const ::Ref<SceneObject> flight = &Shown<TraversingDiscoveredEntity>().at(0)->Object();
    board.First("b").Remove();
    Wait(0.5);
    EXPECT_EQ(flight->FirstInTree<GameEntityView>(), nullptr);

    const Contribution pause = App::GameTime::HoldTimeLock(this);
    Wait(0.3);
    EXPECT_EQ(flight->FirstInTree<GameEntityView>()->entityType, EntityType("b"));
    camera.Object().localPosition.x += 3;
    Vector2 last{};
    float scale = 1;
    for (int frames = 0; frames < 60 && flight; ++frames, Step()) {
        last = camera.WorldToScreen(Vector2(flight->Position()));
        scale = flight->localScale.x;
    }
    EXPECT_FALSE(flight);
    EXPECT_NEAR(last.x, button.x, 2);
    EXPECT_NEAR(last.y, button.y, 50) << "it is fastest in its last frame";
    EXPECT_LT(scale, 0.2f);
    EXPECT_THAT(arrived, ElementsAre(EntityType("b")));
}

}  // namespace
