#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/stage/GameStageController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/KeeperView.h"
#include "game/views/marks/GameLabels.h"
#include "tests/player/Player.h"
#include "tests/support/DeedTest.h"

using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

GameManager& World() { return *GameManager::current; }
TerritoryKey& Gazebo() { return *World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo"); }

constexpr const char* oneSleeper =
    "hud-filter None; sweep; heal 0 0; look 0 0; spawn CreatureHome_0 0 0; spawn Keeper_1_1 0 0; tire; wait 5; ";
constexpr const char* clearedGazebo = "unmist MistGazebo_01; unmist MistGazebo_02; wait 0.6";

using KeepersInTheGarden = GameTest;

}  // namespace

TEST_F(KeepersInTheGarden, LeftAloneEachWorksSleepsAndWorksAgain) {
    Play("start; design restored");
    std::map<const GameEntity*, std::string> lives;
    const auto note = [&](const GameEntity& keeper, char what) {
        if (!lives[&keeper].ends_with(what)) lives[&keeper] += what;
    };
    Subscriptions listening;
    listening +=
        World().harvestController->HarvestSuccessEvent.Subscribe([&](auto& keeper, auto&...) { note(keeper, 'w'); });
    listening += World().restController->RestEvent.Subscribe([&](auto&, auto& keeper, bool) { note(keeper, 's'); });
    World().staminaController->ForEach([](HasStamina& stamina) { stamina.Set(1); });

    const auto hasLived = [&](const HasStamina* keeper) { return lives[keeper->entity].starts_with("wsw"); };
    const auto keepers = World().staminaController->GetItems();
    ASSERT_THAT(keepers, Not(IsEmpty()));
    for (int seconds = 0; seconds < 3600 && !std::ranges::all_of(keepers, hasLived); ++seconds)
        Frame::Current().Step(1);
    for (const HasStamina* keeper : keepers) EXPECT_TRUE(hasLived(keeper)) << keeper->entity->Type().ToString();
}

TEST_F(KeepersInTheGarden, TheSignOverAHomeSellsAWakeUpUnlessTheRestEndsMeanwhile) {
    Play(std::string("start; ") + oneSleeper + "wallet Gem 10; click wakeUpButton; wait 0.5");
    EXPECT_THAT(Play("dialogs"), Contains(HasSubstr("WakeUpOneDialog")));
    EXPECT_THAT(Play("labels staminaView"), ElementsAre(HasSubstr("0 → 6")));
    Play("away 600; click panel/content/wakeUpButton; wait 0.5");
    EXPECT_THAT(Play("wallet Gem"), ElementsAre("10"));
    EXPECT_THAT(Play("dialogs; keepers"), Not(Contains(HasSubstr("sleeps"))));
}

TEST_F(KeepersInTheGarden, ACloudTakesTheTouchesOfASignOnlyWhereItHidesThat) {
    Play(std::string("start; ") + oneSleeper + "spawn Cloud_0 -1 1; wait 1");
    const ViewComponent& cloud = *World().contentLayer->GetEntities("Cloud_0").at(0)->view;
    const Vector2 sign = Player::Find("wakeUpButton")->Position();
    const auto drag = [this](Vector2 from, Vector2 to) {
        Play(fmt::format("drag {} {} 0.5; wait 0.5", Driver::Pixel(from), Driver::Pixel(to)));
    };

    drag(cloud.GetBounds().Center(), sign);
    ASSERT_TRUE(cloud.GetBounds().Contains(sign));
    drag(sign, {sign.x - 2, sign.y});
    EXPECT_FALSE(cloud.GetBounds().Contains(sign));

    constexpr float justBelow = 0.45f;  // a finger may still hit the cloud there
    drag(cloud.GetBounds().Center(), {sign.x, sign.y - justBelow});
    EXPECT_THAT(Play("tap " + Driver::Pixel(sign) + "; wait 0.5; dialogs"), Contains(HasSubstr("WakeUp")));
}

TEST_F(KeepersInTheGarden, WhoWakesComesOutWithItsFaceToThePlayer) {
    Play(std::string("start; ") + oneSleeper + "wake; wait 0.5");
    const GameEntity& keeper = *World().staminaController->GetItems().at(0)->entity;
    EXPECT_LT(std::abs(Rotation3dAnimator::GetCameraRelativeAngle(keeper.view->lookDirection)), 41);
}

TEST_F(KeepersInTheGarden, WhatANewbornSaysStandsAboveItsLeapAndLandsWithIt) {
    Play(
        "start; design restored; sweep; spawn Keeper_7_0 1 -4; spawn Keeper_7_0 2 -4; spawn Keeper_7_0 4 -4; wait 3; "
        "look 2 -4 6; dragcell 4 -4 3 -4; wait 0.4");
    GameEntity& newborn = *World().contentLayer->GetEntities(EntityType("Keeper_7_1")).front();
    World().Get<GameEntityLabelsController>()->ShowLabel(GameLabel::speech, newborn, "After my name.");
    const SceneObject& view = newborn.view->View()->Object();
    float highestLeap = 0, aboveGround = 0;
    for (int frame = 0; frame < 90; ++frame) {
        Frame::Current().Step(1 / 60.);
        for (const GameLabelView* label : World().Object().GetInTree<GameLabelView>()) {
            const float leap = view.GetInTree<KeeperRenderer>().front()->Displacement().y;
            constexpr float height = 1.1f;  // of a hatchling
            EXPECT_GT(label->textField->Object().Position().y, view.Position().y + leap + height);
            highestLeap = std::max(highestLeap, leap);
            aboveGround = label->Object().Position().y - view.Position().y;
        }
    }
    EXPECT_GT(highestLeap, 0.3f);
    EXPECT_NEAR(aboveGround, 1.2f, 0.01f);
}

TEST_F(KeepersInTheGarden, WithItsFeatureOnAWakeUpIsSoldForTheWholeHome) {
    Play(std::string("start; ") + oneSleeper + "spawn Keeper_2_1 0 0; tire; wait 5; wallet Gem 20");
    ASSERT_EQ(World().staminaController->AwakenCount(), 0);
    App::AppManager::features->SetFromCsv("name,enabled\nWakeAll,true", "features");
    EXPECT_THAT(Play("click wakeUpButton; wait 0.5; dialogs"), ElementsAre(HasSubstr("WakeUpAllDialog")));
    EXPECT_THAT(Play("click content/wakeUpButton; wait 1; wallet Gem"), ElementsAre("8"));
    EXPECT_EQ(World().staminaController->AwakenCount(), 2);
}

TEST_F(KeepersInTheGarden, TheSignsOfNeighbouringHomesFoldUpToTheirClocks) {
    Play(std::string("start; ") + oneSleeper);
    EXPECT_THAT(Play("labels"), Contains(HasSubstr("Sleepy")));
    Play("spawn CreatureHome_0 -1 0; spawn Keeper_2_1 -1 0; tire; wait 8");
    EXPECT_THAT(Play("labels"), Not(Contains(HasSubstr("Sleepy"))));
    EXPECT_THAT(Play("remove -1 0; wait 0.5; labels"), Contains(HasSubstr("Sleepy")));
}

TEST_F(KeepersInTheGarden, TheSignOverAHomeLeavesALandmarkFreeUntilItIsRepaired) {
    Play(
        fmt::format("start; hud-filter None; {}; sweep; heal 3 0; look 3 0; spawn CreatureHome_0 3 0; "
                    "spawn Keeper_1_1 3 0; tire; wait 8",
                    clearedGazebo));
    EXPECT_THAT(Play("labels"), Not(Contains(HasSubstr("Sleepy"))));
    EXPECT_THAT(Play("revive Gazebo; wait 1; labels"), Contains(HasSubstr("Sleepy")));
}

TEST_F(KeepersInTheGarden, ALockRingsWhenItSpringsOpenAndNotAgainAtTheNextVisit) {
    const auto rings = Contains(HasSubstr("sfx_alert_power_enough"));
    EXPECT_THAT(Play(std::string("start; listen; ") + clearedGazebo + "; spawn Keeper_1_2 0 0 2; wait 2.5"), rings);
    EXPECT_THAT(Play("key Escape; wait 0.5; garden; wait 2"), Not(rings));
}

TEST_F(KeepersInTheGarden, ARuinTellsHowToRepairItUnlessThePlayerDoesSo) {
    Play(std::string("start; ") + clearedGazebo);
    const GameEntity& ruin = *Gazebo().entity;
    Play(fmt::format("look {} {} 5; wait 1", ruin.GetCell().x, ruin.GetCell().y));
    const std::string tap = fmt::format("tapthing {}; ", ruin.Type());
    const auto hint = Contains(HasSubstr("Double tap to repair"));
    EXPECT_THAT(Play(tap + "wait 0.8; labels"), hint);
    Play("wait 4");
    EXPECT_THAT(Play(tap + tap + "wait 0.1; labels; wait 0.8; labels"), Not(hint));
    Play("wait 4");
    EXPECT_THAT(Play(tap + "revive Gazebo; wait 0.8; labels"), Not(hint));
}

TEST_F(KeepersInTheGarden, ThatThereIsNoRoomIsSaidWhereThePlayerLooks) {
    Play("start; design restored; sweep; wait 0.1; spawn Keeper_1_2 -12 -8 2; spawn Mushroom_2 -12 -8 2");
    const GameFieldContentController& field = *World().gameFieldController;
    int seen = 0;
    const Subscription counting = World().gameFieldController->NoPlaceEvent.Subscribe(
        [&](const GameEntity& keeper) { seen += CameraController::Sees(keeper.GetCell()); });
    Play(fmt::format("spawn Shell_1 0 0 {}; look 0 0 3; send -12 -8; send -12 -9; wait 30", field.EmptyCellCount()));
    EXPECT_EQ(seen, 0);
    Play("look -12 -8 3; wait 11");
    EXPECT_EQ(seen, 1);
}

TEST_F(KeepersInTheGarden, ARestoredLandmarkIsSeenAboveItsInfoPanelAlsoFromNear) {
    Play(std::string("start; ") + clearedGazebo);
    const GameEntity& ruin = *Gazebo().entity;
    Play(fmt::format("look {} {} 3; wait 1; tapthing {}; revive Gazebo; wait 2", ruin.GetCell().x, ruin.GetCell().y,
                     ruin.Type()));
    const Rect seen = GameStageController::CurrentCamera()->GetWorldSpaceBounds();
    EXPECT_GT(ruin.WorldPosition().y, seen.min.y + 0.3f * seen.Size().y);
}

TEST_F(KeepersInTheGarden, AReadyMistIsOfferedAndPointedAt) {
    Play(std::string("start; ") + clearedGazebo + "; spawn Keeper_1_2 0 0 2; wait 2.5");
    EXPECT_THAT(Play("dialogs"), Contains(HasSubstr("MistUnlockDialog")));
    Play("key Escape; wait 0.5; look -15 0 4; wait 0.2; click pointer; wait 0.8");
    const GameEntity& mist = *World().mistController->TryGetMist("MistGreenhouse_01")->entity;
    EXPECT_TRUE(GameStageController::CurrentCamera()->GetWorldSpaceBounds().Contains(mist.WorldPosition()));

    Play("spawn Keeper_1_2 0 0 2; wait 2.5; click content/button; wait 0.5");
    EXPECT_THAT(Play("mists MistGreenhouse_01"), Contains(HasSubstr("opened")));
    EXPECT_THAT(Play("keepers"), Contains(HasSubstr("lifts mist")));
}

const Deed deeds[] = {
    {.name = "WakeUp",
     .prepare = [](GameTest& game) { game.Play(std::string(oneSleeper) + "wallet Gem 10; tapcell 0 0; wait 0.6"); },
     .act = "click panel/content/wakeUpButton",
     .watched = {"Gem"},
     .look = [] { return std::to_string(World().staminaController->AwakenCount()); }},
    {.name = "PayForRestoration",
     .prepare = [](GameTest& game) { game.Play(std::string(clearedGazebo) + "; wallet Gem 100"); },
     .act = [](GameTest&) { World().Get<TerritoryKeyController>()->RestoreForPay(*Gazebo().entity); },
     .watched = {"Gem"},
     .look = [] { return std::to_string(Gazebo().jobDone); }},
    {.name = "Revive",
     .prepare = clearedGazebo,
     .act = "revive Gazebo",
     .watched = {"SpecialEggsBasket_6_0"},
     .look = [] { return std::to_string(Gazebo().revived); }},
};
INSTANTIATE_TEST_SUITE_P(Keepers, DeedTest, testing::ValuesIn(deeds), Deed::Name);
