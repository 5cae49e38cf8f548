#include "game/camera/CameraController.h"

#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/AnimationsConfig.h"
#include "game/stage/BackgroundController.h"
#include "game/stage/GameStageController.h"
#include "tests/support/GameTest.h"
#include "tests/support/ViewTest.h"

using namespace Game;

namespace {

struct CameraControllerTest : ViewTest {
    Vector2 Middle() const { return camera.GetCentralWorldPoint(); }

    CameraController& camera = *ShowStage().FirstInTree<CameraController>();
};

TEST_F(CameraControllerTest, MovesAndZoomsUntilItIsSet) {
    camera.MoveTo({10, 5, 0});
    camera.ZoomTo(4);
    EXPECT_NEAR(Middle().x, 1, 1e-4);
    Wait(2);
    EXPECT_NEAR(Middle().x, 10, 1e-4);
    EXPECT_EQ(camera.Zoom(), 4);

    camera.MoveTo({});
    camera.SetZoom(5);
    Wait(1);
    EXPECT_NEAR(Middle().x, 9, 1e-4);
}

TEST_F(CameraControllerTest, ATouchStopsAFlightUnlessTheCameraIsLocked) {
    const Vector2 middle = Screen::Current().Size() / 2.f;
    for (const bool locked : {false, true}) {
        camera.SetPosition({});
        camera.SetCameraLock(locked);
        camera.MoveTo({10, 0, 0});
        Input::Current().Press(0, middle);
        Step();
        const float caught = Middle().x;
        Input::Current().Move(0, middle - Vector2(Screen::Current().Size().y / 10, 0));
        Wait(0.5);
        const float dragged = caught + camera.Zoom() / 5;
        if (locked) EXPECT_GT(Middle().x, dragged + 1);
        else EXPECT_NEAR(Middle().x, dragged, 0.01f);
        Input::Current().Release(0, middle);
        Step();
    }
}

TEST_F(CameraControllerTest, AGlanceGivesTheViewBackUnlessThePlayerTakesHold) {
    for (const bool touches : {false, true}) {
        camera.SetZoom(8);
        camera.SetPosition({});
        const float before = Middle().x;
        camera.GlanceAt({10, 0, 0}, 6, 3);
        Wait(2.5);
        EXPECT_NEAR(Middle().x, 10, 0.01f);
        EXPECT_EQ(camera.Zoom(), 6);
        if (touches) {
            Input::Current().Press(0, Screen::Current().Size() / 2.f);
            Step();
            Input::Current().Release(0, Screen::Current().Size() / 2.f);
        }
        Wait(5);
        EXPECT_NEAR(Middle().x, touches ? 10 : before, 0.01f);
        EXPECT_EQ(camera.Zoom(), touches ? 6 : 8);
    }
}

TEST_F(CameraControllerTest, RemembersOnlyTheBoundsThatWereEnabled) {
    camera.SetZoom(4.5f);
    camera.SetBounds({{-20, -2}, {20, 4}});
    camera.SetBoundsEnabled(false);
    EXPECT_EQ(camera.ClampPosition({99, 99, 0}), Vector3(99, 99, 0));
    camera.SetBounds({{50, 50}, {60, 60}});
    camera.SetBoundsEnabled(true);
    EXPECT_EQ(camera.ClampPosition({99, 99, 0}), Vector3(12, 1, 0));
}

TEST_F(CameraControllerTest, FollowsATargetOrAFingerAtTheEdge) {
    SceneObject& target = object.AddChild("target");
    target.localPosition = {5, 0, 0};
    const auto onScreen = [](float x, float y) { return Screen::Current().Size() * Vector2(x, y); };
    Input::Current().Press(0, onScreen(0.5f, 0.96f));
    Step();
    camera.Follow(target, FollowBehaviour::lazy);
    Input::Current().Move(0, onScreen(0.5f, 0.93f));
    Wait(1);
    EXPECT_EQ(Middle(), Vector2(0)) << "brings a thing in from there";

    camera.SetCameraLock(true);
    Input::Current().Move(0, onScreen(0.5f, 1));
    Wait(1);
    EXPECT_EQ(Middle(), Vector2(0));

    camera.SetCameraLock(false);
    Wait(1);
    EXPECT_NEAR(Middle().x, 0, 1e-4);
    EXPECT_NEAR(Middle().y, 6, 0.01f);

    camera.SetCameraLock(true);
    camera.Follow(target, FollowBehaviour::active, {0, 1, 0});
    Wait(2);
    EXPECT_NEAR(glm::distance(Middle(), Vector2(5, 1)), 0, 0.01f);
}

TEST_F(CameraControllerTest, AShakeLeavesNothingBehind) {
    for (const bool stopped : {false, true}) {
        camera.Shake({.duration = 1, .amplitude = 2}, 0.5f);
        Wait(1);
        EXPECT_NEAR(Middle().y, 1, 0.05f);
        if (stopped) camera.StopShaking();
        Wait(1);
        EXPECT_EQ(Middle(), Vector2(0));
    }
}

TEST_F(CameraControllerTest, TheBackdropCoversTheViewAtEveryZoomAndShape) {
    BackgroundController& background = *object.FirstInTree<BackgroundController>();
    background.SetBackground(GameLevelType::Level);
    background.SetBackground(GameLevelType::None);
    for (const auto& [screen, zoom] : {std::pair(Vector2Int(2100, 900), 3.f), {{900, 1600}, 11.f}}) {
        Screen::Current().Resize(screen);
        camera.SetZoom(zoom);
        camera.SetPosition({zoom, 2, 0});
        Step();
        const Rect drawn = *BoundsOfTree(background.Object()), both = Union(drawn, camera.GetWorldSpaceBounds());
        EXPECT_NEAR(glm::distance(drawn.Size(), both.Size()), 0, 1e-3);
    }
}

using GardenCameraTest = GameTest;

TEST_F(GardenCameraTest, ThePlayerPansAndZoomsWithinLimitsAndComesBackToTheSameView) {
    EXPECT_EQ(Play("start; camera"), Lines{"-0.50 -1.05 zoom 3.80"});
    EXPECT_THAT(Play("pinch 800 450 9; wait 0.5; camera"), testing::ElementsAre(testing::EndsWith("zoom 3.00")));
    EXPECT_THAT(Play("pinch 800 450 0.1; wait 0.5; camera"), testing::ElementsAre(testing::EndsWith("zoom 16.00")));

    Play("zoom 9; drag 100 200 1500 200; wait 0.2");
    EXPECT_NEAR(GameStageController::current->cameraController->GetWorldSpaceBounds().min.x, -24, 1e-3);
    const Lines before = Play("camera");
    Quit();
    EXPECT_EQ(Play("start; camera"), before);
}

TEST_F(GardenCameraTest, AnUprightScreenWidensTheDesignedViewButNotThePlayers) {
    EXPECT_EQ(Play("screen 800 1600; start; camera"), Lines{"-0.50 -1.05 zoom 7.60"});
    EXPECT_EQ(Play("zoom 7; garden; camera"), Lines{"-0.50 -1.05 zoom 7.00"});
}

TEST_F(GardenCameraTest, ALevelShowsAsMuchOnAPhoneThatWasTurnedBetweenTwoVisits) {
    Play("start; level level_1");
    const Lines upright = Play("screen 900 1600; camera"), across = Play("screen 1600 900; camera");
    Quit();
    EXPECT_EQ(Play("screen 900 1600; start; camera"), upright);
    EXPECT_EQ(Play("screen 1600 900; camera"), across);
}

TEST_F(GardenCameraTest, NobodyZoomsOutFartherThanToSeeAll) {
    Play("start; level level_3");
    for (const auto& [screen, zoom] : {std::pair("1600 900", "zoom 9.00"), {"900 1600", "zoom 12.00"}})
        EXPECT_THAT(Play(fmt::format("screen {}; pinch 450 450 0.1; wait 0.5; camera", screen)),
                    testing::ElementsAre(testing::EndsWith(zoom)));
}

TEST_F(GardenCameraTest, AnUprightPhoneSeesTheWholeOfAWideLevelOnceThePlayerZoomsOut) {
    Play("screen 390 844; start");
    for (const char* level : {"level_7", "level_18"}) {
        Play(fmt::format("level {}; wait 1; pinch 195 420 0.1; wait 0.5; pinch 195 420 0.1; wait 0.5", level));
        const Rect seen = GameStageController::current->cameraController->GetWorldSpaceBounds();
        for (const auto [cell, ground] : GameManager::current->terrainLayer->GetAllCells())
            EXPECT_TRUE(seen.Contains(IsometricWorld::current->GridToGlobal(Vector3(cell)))) << level;
    }
}

TEST_F(GardenCameraTest, GesturesAreReportedButNotSlipsOfTheFinger) {
    using testing::HasSubstr;
    Play("start; events cameraDrag cameraZoom");
    EXPECT_EQ(Play("drag 900 350 940 350; pinch 800 450 1.02; wait 0.2"), Lines{});
    EXPECT_THAT(Play("zoom 6; drag 900 350 1050 350; pinch 800 450 1.5; wait 0.2"),
                testing::ElementsAre(HasSubstr("cameraDrag"), HasSubstr(R"(cameraZoom {"zoom":-)")));
}

}  // namespace
