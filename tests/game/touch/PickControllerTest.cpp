#include "game/touch/PickController.h"

#include "app/GameTime.h"
#include "engine/input/Input.h"
#include "game/core/IsometricWorld.h"
#include "game/touch/Collider2D.h"
#include "game/touch/Collider2DClickHandler.h"
#include "game/touch/InputTools.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "tests/support/ViewTest.h"

using namespace Game;

namespace {

struct PickTest : ViewTest {
    void Start(std::string_view drawing) {
        board.Start(drawing);
        if (object.Children().empty()) ShowStage();
        Wait(1);
        PickController& pick = *board.Manager().Get<PickController>();
        const auto entity = [this](std::string what) {
            return [=, this](GameEntity& found, auto...) { heard.push_back(what + " " + found.Type().ToString()); };
        };
        const auto point = [this](std::string what) {
            return [=, this](Vector3 at, auto...) {
                heard.push_back(fmt::format("{} {},{}", what, CellAt(at).x, CellAt(at).y));
            };
        };
        subscriptions += pick.EntityTapEvent.Subscribe(entity("tap"));
        subscriptions += pick.EntityClickEvent.Subscribe(entity("click"));
        subscriptions += pick.OnDoubleClickEntity.Subscribe(entity("double"));
        subscriptions += pick.EntityLongTapEvent.Subscribe(entity("long"));
        subscriptions += pick.PointTapEvent.Subscribe(point("tap"));
        subscriptions += pick.PointClickEvent.Subscribe(point("click"));
        subscriptions += pick.ReleaseEvent.Subscribe([this] { heard.push_back("release"); });
    }

    void Press(Vector2 cell) {
        finger = InputTools::WorldToScreen(IsometricWorld::current->GridToGlobal(Vector3(cell, 0)));
        Input::Current().Press(0, finger);
        Step();
    }
    Lines Release() {
        Input::Current().Release(0, finger);
        Step();
        return std::exchange(heard, {});
    }

    Vector2 finger{};
    Lines heard, told;
    Subscriptions subscriptions;
};

TEST_F(PickTest, AFingerHitsThePictureUnderItAndNotTheCellBehindThat) {
    // The cell 1,1 is right behind 0,0, under the crown of the tree.
    const struct {
        const char* drawing;
        Vector2 cell;
        const char* meant;
    } cases[] = {
        {"tree .\n. a", {1, 1}, "tap tree"},      {"tree:3 .\n. a", {1, 1}, "tap a"},
        {"tree:3 .\n. .", {1, 1}, "tap 1,1"},     {"tree:3 .\n. .", {0, 0}, "tap tree"},
        {"tree .\n. a/bird", {1, 1}, "tap bird"}, {"a .\n. .", {0.45f, -0.45f}, "tap a"},
        {"a .\n. .", {1, 0}, "tap 1,0"},
    };
    for (const auto& [drawing, cell, meant] : cases) {
        Start(drawing);
        Press(cell);
        EXPECT_EQ(Release().front(), meant) << drawing;
    }
}

TEST_F(PickTest, AKeeperInFrontOfWhatAnArrowPointsAtLetsTheTouchThrough) {
    Start("a/keeper");
    board.Manager().arrowsController->ShowSingleArrow(board.First("a"), GameArrowType::tap);
    Press({0, 0});
    EXPECT_EQ(Release().front(), "tap a");
    board.Manager().arrowsController->HideSingleArrow(board.First("a"));
    Wait(0.2);
    Press({0, 0});
    EXPECT_EQ(Release().front(), "tap a") << "the second half of a double tap";
    Wait(1);
    Press({0, 0});
    EXPECT_EQ(Release().front(), "tap keeper");
}

TEST_F(PickTest, AKeeperLetsATapThroughToADropOrACloudBeneathItButIsStillCarried) {
    catalogue["a"].healSource = 1;
    catalogue["b"].rain = true;
    catalogue["b"].rainCharges = 1;
    Start("a/keeper . b/keeper");
    Press({0, 0});
    EXPECT_EQ(board.Manager().Get<PickController>()->Grasped()->Type(), EntityType("keeper"));
    EXPECT_EQ(Release().front(), "tap a");
    Wait(1);
    Press({2, 0});
    EXPECT_EQ(Release().front(), "tap b");
    for (const auto& [drawing, meant] :
         {std::pair("tree .\n. a/keeper", "tap keeper"), {"tree:3 .\n. a/keeper", "tap a"}}) {
        Start(drawing);
        Press({1, 1});
        EXPECT_EQ(Release().front(), meant) << "a tree hides the drop, unless it sleeps";
    }
}

TEST_F(PickTest, AKeeperThatFollowsAnOrderLetsATapThroughToAPlantButIsStillCarried) {
    catalogue["a"].harvestable = true;
    Start("a/keeper");
    Press({0, 0});
    EXPECT_EQ(Release().front(), "tap keeper");
    Wait(1);
    board.Manager().Get<UserInteractionController>()->MakeBusy(board.First("keeper"));
    Press({0, 0});
    EXPECT_EQ(board.Manager().Get<PickController>()->Grasped(), &board.First("keeper"));
    EXPECT_EQ(Release().front(), "tap a");
}

TEST_F(PickTest, AWorldWithoutViewsIsTouchedByItsCells) {
    board.views = GameManager::Views::None;
    Start("+ +\n+ house");
    Press({0, 0});
    EXPECT_EQ(Release().front(), "tap house");
}

TEST_F(PickTest, SceneryTellsOfTapsOnItself) {
    Start(". .");
    SceneObject& scenery = object.AddChild("scenery");
    scenery.SetPosition(IsometricWorld::current->GridToGlobal(Vector3(0)));
    scenery.Add<Collider2D>().box = {Vector2(-0.2f), Vector2(0.2f)};
    auto& taps = scenery.Add<Collider2DClickHandler>();
    for (const auto& [event, name] : {std::pair(&taps.OnClickEvent, "click"), std::pair(&taps.OnLongTapEvent, "long"),
                                      std::pair(&taps.OnDoubleClickEvent, "double")})
        subscriptions += event->Subscribe([this, name] { told.push_back(name); });

    Press({1, 0});
    Release();
    EXPECT_TRUE(told.empty());
    Wait(1);
    Press({0, 0});
    Release();
    Wait(1);
    Press({0, 0});
    Wait(2);
    Release();
    EXPECT_EQ(told, (Lines{"click", "long", "double"}));
}

TEST_F(PickTest, TellsClicksDoubleClicksAndLongTaps) {
    Start("a");
    Press({0, 0});
    EXPECT_EQ(Release(), (Lines{"tap a", "click a", "release"}));
    Press({0, 0});
    EXPECT_EQ(Release(), (Lines{"tap a", "double a", "release"}));
    Wait(1);
    Press({0, 0});
    Wait(2);
    EXPECT_EQ(Release(), (Lines{"long a", "tap a", "click a", "release"}));
}

TEST_F(PickTest, AnEntityThatGoesUnderTheFingerLeavesItsCell) {
    Start("a");
    Press({0, 0});
    board.First("a").RemoveWithAnimation();
    EXPECT_EQ(Release(), (Lines{"click 0,0", "release"}));
}

TEST_F(PickTest, IsSilentUnderATimeLockAndLetsGoWhenSwitchedOff) {
    Start("a");
    Contribution pause = App::GameTime::HoldTimeLock(this);
    Press({0, 0});
    pause.End();
    EXPECT_EQ(Release(), Lines{});

    Press({0, 0});
    board.Manager().SetControllerWhiteList(GameControllerId::None, this);
    EXPECT_EQ(Release(), (Lines{"release"}));
}

}  // namespace
