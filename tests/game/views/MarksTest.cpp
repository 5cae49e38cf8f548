/*
 * Covers the marks that appear around things on the board: highlights, labels, speech bubbles and
 * progress bars. Each group has a fixture that reaches into the world for the controller
 * concerned, and most tests compare what is shown with how many views were made. This tells reuse
 * from a pool apart from new views. Many marks fade before they go, so the waits are part of what
 * is tested: a check right after a removal expects something else than one a moment later. The
 * last test plays the whole game and changes its language.
 */
#include "engine/render/keepers/KeeperRenderer.h"
#include "engine/ui/Canvas.h"
#include "framework/utils/EnumTools.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/HealPowerController.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/EntityHighlightController.h"
#include "game/views/marks/GameBubbleController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/ProgressBars.h"
#include "tests/support/EffectsTest.h"
#include "tests/support/GameTest.h"

using namespace Game;
using namespace testing;
using Orvalib::EnumTools::NameOf;

namespace {

struct Highlights : EffectsTest {
    EntityHighlightController& marks = *World().Get<EntityHighlightController>();
};

TEST_F(Highlights, AnEntityHasOneWhichFitsItsCells) {
    GameEntity& house = board.First("house");
    marks.HighLightEntity(house, HighLightType::WrongLocation);
    marks.Select(house);
    // The selection takes over the mark that the wrong location had put there. An entity has one
    // highlight, and the latest type counts.
    ASSERT_THAT(Shown<GameEntityHighlight>(), SizeIs(1));
    EXPECT_EQ(marks.HighLightOf(house), HighLightType::NonMergeable);
    EXPECT_EQ(Shown<GameEntityHighlight>()[0]->spriteRenderer->sprite, Sprite("mark-ground2-place"));
}

// Many players do not see that it is red.
TEST_F(Highlights, AWrongLocationHasACrossThatNoThingHides) {
    GameEntity& thing = board.First("a");
    marks.Select(thing);
    const SpriteRenderer& cross = *Shown<GameEntityHighlight>()[0]->cross;
    EXPECT_FALSE(cross.IsEnabled());
    marks.HighLightEntity(thing, HighLightType::WrongLocation);
    // Lets the mark fade in, because the cross must have reached full opacity below.
    Wait(0.3);
    EXPECT_TRUE(cross.IsEnabled());
    EXPECT_EQ(cross.color.a, 1);
    // Layers are compared by index. The cross must be in a layer above that of the thing itself,
    // where sorting within a layer cannot cover it.
    EXPECT_GT(cross.sortingLayer.Index(), EngineLayer(thing.view->SortLayer()).Index());
}

TEST_F(Highlights, GoByTypeOrWithTheirEntityAndAreUsedAgain) {
    marks.HighLightEntity(board.Layer().GetEntities(EntityType("a")), HighLightType::ReadyToMerge);
    marks.Select(board.First("b"));
    Wait(0.3);
    // Removal by type has to spare the selected thing, whose highlight is of another type.
    marks.RemoveHighLight(HighLightType::ReadyToMerge);
    Wait(0.3);
    EXPECT_THAT(Shown<GameEntityHighlight>(), SizeIs(1));

    board.First("b").Remove();
    // No wait here: when the entity itself is gone, its highlight goes without fading.
    EXPECT_THAT(Shown<GameEntityHighlight>(), IsEmpty());
    marks.Select(board.First("house"));
    marks.RemoveHighLight(board.First("a"));  // whose highlight the house may have now
    EXPECT_EQ(marks.HighLightOf(board.First("house")), HighLightType::NonMergeable);
    // Two things of one type and one of the other made three highlights. The house was served from
    // the pool.
    EXPECT_EQ(Made<GameEntityHighlight>(), 3);
}

TEST_F(Highlights, DoNotBlinkWhenTheyAreTakenAndPutBack) {
    GameEntity& thing = board.First("a");
    marks.Select(thing);
    Wait(0.3);
    marks.RemoveHighLight(thing);
    // Comes in the same frame as the removal. The mark that was about to fade has to be taken back
    // at full strength, not replaced by a second one that fades in.
    marks.Select(thing);
    Step();
    ASSERT_THAT(Shown<GameEntityHighlight>(), SizeIs(1));
    EXPECT_EQ(Shown<GameEntityHighlight>()[0]->spriteRenderer->color.a, 1);
}

TEST_F(Highlights, StayAroundAKeeperThatBeatsItsWings) {
    GameEntity& keeper = board.Put("keeper", {2, 0});
    marks.Select(keeper);
    Step();
    const SceneObject& mark = Shown<GameEntityHighlight>()[0]->spriteRenderer->Object();
    KeeperRenderer& model = *keeper.view->View()->Object().FirstInTree<KeeperRenderer>();
    // The clip is set by hand so that the height of the mark can be measured in a known pose,
    // first standing and then flying.
    model.Show("idle", 0, 0);
    Step();
    const float standing = mark.Position().y;
    model.Show("fly", 0, 0);
    Step();
    EXPECT_NEAR(mark.Position().y - standing, model.Displacement().y, 0.01);
    // Needed beside the check above, which would also pass if neither the model nor the mark had
    // moved.
    EXPECT_GT(mark.Position().y, standing + 0.1f);
}

// The cross is under the finger, and the other mark where the thing goes if that lets go.
TEST_F(Highlights, TellWhereACarriedThingLandsThatCannotStandUnderTheFinger) {
    using enum HighLightType;
    // Both drawings have dry ground at the end of the first row, where the thing is held. In the
    // first it would land alone, which gives the cross and one plain mark. In the second it would
    // land with two of its kind, and all three are marked for merging without a cross.
    const struct {
        const char* drawing;
        std::vector<HighLightType> marks;
    } cases[] = {{"a . .:4\n_ a b", {WrongLocation, NonMergeable}},
                 {"a . .:4\n_ a a", {ReadyToMerge, ReadyToMerge, ReadyToMerge}}};
    for (const auto& [drawing, expected] : cases) {
        board.Start(drawing);
        World().mergeController->autoMerge = true;
        GameEntity& thing = board.At({0, 0});
        DragController& drag = *World().dragController;
        drag.StartDragging(thing, {});
        // The thing passes over the middle cell first and then is held twice over the last one, so
        // the marks are read when it has come to rest.
        for (const float x : {1.f, 2.f, 2.f}) {
            drag.DragTo({x, 0, 0});
            Wait(0.6);
        }
        std::vector<HighLightType> shown;
        for (const GameEntityHighlight* mark : Shown<GameEntityHighlight>()) shown.push_back(*mark->Type());
        EXPECT_THAT(shown, UnorderedElementsAreArray(expected)) << drawing;
        drag.StopDragging(false);
        // The marks have to be gone before the next drawing is loaded, or they would be counted
        // with its own.
        Wait(1);
        EXPECT_THAT(Shown<GameEntityHighlight>(), IsEmpty());
    }
}

struct Labels : EffectsTest {
    Labels() {
        // Writes both events into one list, a plus for shown and a minus for hidden, so that a
        // test can compare the exact sequence.
        listening +=
            labels.ShowEvent.Subscribe([this](GameEntity&, GameLabel type) { told.push_back("+" + NameOf(type)); });
        listening +=
            labels.HideEvent.Subscribe([this](GameEntity&, GameLabel type) { told.push_back("-" + NameOf(type)); });
    }

    GameEntityLabelsController& labels = *World().Get<GameEntityLabelsController>();
    GameBubbleController& bubbles = *World().Get<GameBubbleController>();
    Lines told;
    // Declared after the list, so the subscriptions end before it is destroyed.
    Subscriptions listening;
};

TEST_F(Labels, OfAnEntityTakeTurnsAndAreNotRepeated) {
    GameEntity& thing = board.First("a");
    labels.ShowLabel(GameLabel::noPlace, thing);
    labels.ShowLabel(GameLabel::bonus, thing, "one");
    // Repeats a label that is still on show and is dropped. The second bonus is kept because its
    // text differs, which leaves three labels that follow one another without overlapping.
    labels.ShowLabel(GameLabel::noPlace, thing);
    labels.ShowLabel(GameLabel::bonus, thing, "two");
    Wait(7);
    EXPECT_THAT(told, ElementsAre("+noPlace", "-noPlace", "+bonus", "-bonus", "+bonus", "-bonus"));
    // Three labels were shown with two views, so one of them was used twice.
    EXPECT_EQ(Made<GameLabelView>(), 2);
}

TEST_F(Labels, OlderSpeechFadesOnlyWhereNewerSpeechCoversIt) {
    const auto readable = [this] {
        return std::ranges::count_if(Shown<GameLabelView>(), [](GameLabelView* view) {
            // A covered bubble still exists and is merely transparent, so counting the shown views
            // would not be enough. The opacity sits on the group above the text.
            return view->textField->Object().Parent()->Get<CanvasGroup>()->alpha > 0;
        });
    };
    // The second bubble is far from the first and both can be read. The third stands next to the
    // first and covers it, so two of the three remain readable.
    for (const auto& [x, expected] : {std::pair(0, 1), {20, 2}, {1, 2}}) {
        World().Get<GameCellLabelsController>()->ShowLabel(GameLabel::speech, Cell(x, 0, 0), "Is this the garden?");
        Wait(0.5);
        EXPECT_EQ(readable(), expected) << x;
    }
    // Lets the earlier bubbles end and return to the pool, among them the one that was faded out.
    Wait(3.2);
    World().Get<GameCellLabelsController>()->ShowLabel(GameLabel::speech,
                                                       Cells{Cell(0, 0, 0), Cell(20, 0, 0), Cell(40, 0, 0)});
    Wait(0.5);
    EXPECT_EQ(readable(), 3) << "a bubble from the pool shows again";
}

TEST_F(Labels, EndWithTheirEntity) {
    labels.ShowLabel(GameLabel::noPlace, board.First("b"));
    labels.ShowLabel(GameLabel::bonus, board.First("b"));
    // The bonus was still waiting for its turn. It must be discarded with the entity, which is why
    // the list below does not contain it.
    board.First("b").Remove();
    labels.ShowLabel(GameLabel::noPlace, board.First("a"));
    EXPECT_THAT(told, ElementsAre("+noPlace", "-noPlace", "+noPlace"));
    EXPECT_EQ(Made<GameLabelView>(), 1);
}

TEST_F(Labels, OfEveryTypePlayTogetherOnACellButNoneTwice) {
    const auto types = Orvalib::EnumTools::GetValues<GameLabel>();
    // The same cell is passed twice. One label for each type shows that the duplicate was ignored.
    for (const GameLabel type : types) World().Get<GameCellLabelsController>()->ShowLabel(type, Cells{Cell(), Cell()});
    EXPECT_THAT(Shown<GameLabelView>(), SizeIs(types.size()));
    Wait(4.5);
    EXPECT_THAT(Shown<GameLabelView>(), IsEmpty());
}

TEST_F(EffectsTest, AClickOnDeadGroundGetsALabelAndOneOnDryGroundABar) {
    board.Start(". .:2 .:2!");
    // The numbers are totals, not additions. The first click does nothing, the second brings a
    // bar, and the third a label while that bar is still there.
    for (const auto& [x, bars, texts] : {std::tuple(0, 0, 0), {1, 1, 0}, {2, 1, 1}}) {
        World().Get<PickController>()->PointClickEvent.Raise(Vector3(x, 0, 0), false);
        EXPECT_THAT(Shown<HealProgressBar>(), SizeIs(bars)) << x;
        EXPECT_THAT(Shown<GameLabelView>(), SizeIs(texts)) << x;
    }
}

TEST_F(EffectsTest, LandKeepsNoBarsOfDewOnceItIsHealed) {
    const char* drawing = ".:2 a:2 . +:1 +:2\n. . . +:1 house:1";
    board.Start(drawing);
    for (const int x : {0, 1, 3, 4}) board.Terrain().SpendHeal({x, 0, 0}, 1);
    Wait(0.1);
    ASSERT_THAT(Shown<HealProgressBar>(), SizeIs(4));
    World().healPowerController->ForceHealAllCells();
    Wait(0.5);  // one bar was still filling
    EXPECT_THAT(Shown<HealProgressBar>(), IsEmpty());

    // Loading the drawing again makes the land dry anew for the second part, in which the cells
    // are healed by single payments instead of all at once.
    board.Start(drawing);
    board.Terrain().SpendHeal({3, 0, 0}, 1);
    Wait(0.5);
    for (const Cell cell : {Cell(3, 1, 0), Cell(4, 1, 0), Cell(4, 0, 0)}) board.Terrain().SpendHeal(cell, 2);
    Wait(0.5);
    ASSERT_THAT(Shown<HealProgressBar>(), SizeIs(1));
    EXPECT_EQ(Shown<HealProgressBar>()[0]->GetProgress(), 1) << "the last one fades";
}

TEST_F(Labels, OneStarOverDeadGroundSaysOnceThatItIsOfNoUse) {
    // Two patches of three dead cells, each with a living cell beside it at 3 and 12, and a wide
    // gap between them so that one star does not reach the other patch.
    board.Start(".:2! .:2! .:2! . _ _ _ _ _ _ _ _ . .:2! .:2! .:2!");
    for (const auto& [star, labels] : {std::pair(3, 1), {12, 2}}) {
        // Ten powers come down at once, yet the patch answers with one label. The first is still
        // on show when the second star lands, which makes 2.
        World().healPowerController->SpawnHealPowers(10, {star, 0, 0});
        Wait(1);
        EXPECT_THAT(Shown<GameLabelView>(), SizeIs(labels));
    }
}

TEST_F(Labels, ABubbleSilencesItsEntityAndMovesOnWhenThatGoes) {
    bubbles.ShowBubble({EntityFilter::Create("b"), "tutorial_market_1"}, this);
    labels.ShowLabel(GameLabel::noPlace, board.First("b"));
    // The bubble occupies the entity, so the label is refused and not even its event is raised.
    EXPECT_THAT(told, IsEmpty());

    board.First("b").Remove();
    EXPECT_THAT(Shown<GameBubbleView>(), SizeIs(1)) << "it fades";
    Wait(0.4);
    EXPECT_THAT(Shown<GameBubbleView>(), IsEmpty());

    GameEntity& next = board.Put("b", {2, 2});
    // The request outlives the entity it was shown on: a new one that passes the filter gets the
    // bubble without another call.
    EXPECT_TRUE(bubbles.IsEntityBusy(next));
    // The same owner asks again, which replaces its earlier request and frees the entity that had
    // the bubble.
    bubbles.ShowBubble({EntityFilter::Create("house"), "tutorial_market_1"}, this);
    EXPECT_FALSE(bubbles.IsEntityBusy(next));
    bubbles.HideBubble(this);
    Wait(0.4);
    EXPECT_EQ(bubbles.NumBusyItems(), 0);
    EXPECT_THAT(Shown<GameBubbleView>(), IsEmpty());
}

struct Bars : EffectsTest {
    std::optional<float> progress = 0.25f;
    // Asks the function for the progress at every check, so a test steers the bar by changing the
    // field above. An empty value stands for an entity with nothing to show.
    ProgressBarStrategy strategy{ProgressBarTypes::grow, [this](GameEntity&) { return progress; }};
};

TEST_F(Bars, ACellUnlocksWhenItsBarHasFilled) {
    const Cell dry{3, 0, 0};
    board.Terrain().ShowBarEvent.Raise(*board.Terrain().GetCell(dry), false);
    // One of the 4 units that this cell needs, hence the quarter below.
    board.Terrain().SpendHeal(dry, 1);
    Wait(0.6);
    ASSERT_THAT(Shown<HealProgressBar>(), SizeIs(1));
    EXPECT_EQ(Shown<HealProgressBar>()[0]->GetProgress(), 0.25f);

    board.Terrain().SpendHeal(dry, 3);
    Wait(0.2);
    // The payment is complete, but the cell stays locked until the bar has visibly filled.
    // Unlocking at once would leave the bar running over healed land.
    EXPECT_TRUE(board.Terrain().IsLocked(dry));
    Wait(0.4);
    EXPECT_FALSE(board.Terrain().IsLocked(dry));
    Wait(1.5);
    EXPECT_THAT(Shown<HealProgressBar>(), IsEmpty());
    // The event and both payments had to share a single bar.
    EXPECT_EQ(Made<HealProgressBar>(), 1);
}

TEST_F(Bars, OnLandTellHowMuchDewItHasUnlessThatIsEnough) {
    const Cell dry{3, 0, 0};
    board.Terrain().SpendHeal(dry, 1);
    Wait(0.6);
    // The reference is kept while the bar goes and comes back, so the test relies on the pool
    // handing out the same bar.
    const Label& title = *Shown<HealProgressBar>().at(0)->textField;
    EXPECT_TRUE(title.IsEnabled());
    EXPECT_EQ(title.Text(), "1/4");
    Wait(4);

    board.Terrain().ShowBarEvent.Raise(*board.Terrain().GetCell(dry), false);
    EXPECT_TRUE(title.IsEnabled());
    // On request the bar shows a longer text that ends with the same numbers as before.
    EXPECT_THAT(title.Text(), EndsWith(" 1/4"));
    Wait(4);

    board.Terrain().SpendHeal(dry, 3);
    // With 1 + 3 = 4 the cell has all it needs, and the numbers are hidden as soon as the payment
    // is made.
    EXPECT_FALSE(title.IsEnabled());
}

TEST_F(Bars, OfEveryKindFollowTheirEntityAndComeBackEmpty) {
    for (const ProgressBarTypes type : Orvalib::EnumTools::GetValues<ProgressBarTypes>()) {
        GameEntity& thing = board.Put("a", {2, 1});
        GameProgressBar* bar = World().Get<ProgressBarsController>()->ShowBar(type, thing);
        ASSERT_NE(bar, nullptr) << NameOf(type);
        bar->SetProgress(0.5f);
        // Measured instead of assumed, since kinds of bars may stand at different heights. What
        // counts is that it stays the same after the move.
        const Vector3 offset = bar->Object().Position() - thing.WorldPosition();
        thing.SetPosition({3, 2, 0});
        EXPECT_LT(glm::distance(bar->Object().Position() - thing.WorldPosition(), offset), 0.001f);

        thing.Remove();
        // Asks for the same kind at a plain point right after the removal. It must be the very
        // same bar, with the half progress from its last use wiped out.
        EXPECT_EQ(World().Get<ProgressBarsController>()->ShowBar(type, Vector3()), bar);
        EXPECT_EQ(bar->GetProgress(), 0);
    }
}

TEST_F(Bars, OfAClickedEntityShowWhileItIsSelected) {
    GameEntity& thing = board.First("a");
    World().selectionController->TrySelect(thing, SelectionType::tap);
    ASSERT_TRUE(strategy.Check(thing));
    const GrowProgressBar& bar = *Shown<GrowProgressBar>().at(0);
    // The entity is still selected, so the bar must not have faded in these three seconds.
    Wait(3);
    progress = 0.5f;
    strategy.UpdateProgressBar(thing);
    EXPECT_EQ(bar.Alpha(), 1);
    EXPECT_EQ(bar.GetProgress(), 0.5f);

    World().selectionController->Deselect();
    Wait(1.2);
    EXPECT_EQ(bar.Alpha(), 0);

    // From here on there is no progress to report, so the check must say no and leave no bar
    // behind.
    progress.reset();
    EXPECT_FALSE(strategy.Check(thing));
    EXPECT_THAT(Shown<GrowProgressBar>(), IsEmpty());
}

TEST_F(Bars, ThatFillReturnToThePoolWhenTheyEndOrTheirEntityGoes) {
    strategy.PlayLeap(board.First("a"), 0);
    strategy.PlayLeap(board.First("b"), 0);
    board.First("b").Remove();
    // One leap was ended by the removal of its entity, the other runs out in this time. Both bars
    // must be back in the pool.
    Wait(4);
    EXPECT_THAT(Shown<GrowProgressBar>(), IsEmpty());

    for (GameEntity* entity : board.Layer().GetEntities()) strategy.Check(*entity);
    EXPECT_THAT(Shown<GrowProgressBar>(), SizeIs(3));
    // Three entities are left after the removal. Two bars come from the pool and one is new, which
    // makes three in all.
    EXPECT_EQ(Made<GrowProgressBar>(), 3);
    // The type belongs to another class of bar than the one asked for, and the answer is null
    // instead of a bar under the wrong class.
    EXPECT_EQ(World().Get<ProgressBarsController>()->ShowBar<HealProgressBar>(ProgressBarTypes::grow, Vector3()),
              nullptr);
}

using SignsInTheGarden = GameTest;

TEST_F(SignsInTheGarden, FollowAChangeOfLanguage) {
    Play("start; sweep; spawn CreatureHome_1 -3 0; spawn Keeper_1_1 0 0; wait 0.5; tire; wait 12");
    GameManager::current->Get<GameBubbleController>()->ShowBubble(
        {EntityFilter::Create("CreatureHome_1"), "price_free"}, this);
    // The single frame lets the bubble appear in the old language, so that the switch has to
    // change a text already on show.
    const Lines shown = Play("frames 1; language de; labels");
    // Looked up after the switch, so these are the texts in the new language.
    for (const std::string& text : {Orvalib::Loc::Str("progress_bar_sleep_guests", 1), Orvalib::Loc::Str("price_free")})
        EXPECT_THAT(shown, testing::Contains(text));
}

}  // namespace
