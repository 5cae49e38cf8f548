// A walk through the whole program, in legs that can run side by side. Each begins with a new profile and a backend of
// its own, and an error in the log fails it. What takes a player days to earn, the driver hands over; all else is done
// by touches.

#include "economy/chests/TimeChestManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "engine/audio/Audio.h"
#include "engine/device/HelpDesk.h"
#include "engine/render/Screenshot.h"
#include "events/EventsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/ui/BattlePassDialogs.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioController.h"
#include "services/mail/MailManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Holdings.h"
#include "tests/player/garden/Garden.h"
#include "tests/player/skills/Errands.h"
#include "tests/player/skills/EventSkills.h"
#include "tests/player/skills/LevelSkills.h"
#include "tests/player/skills/ServiceSkills.h"
#include "tests/player/skills/TutorialSkills.h"
#include "tests/support/Tour.h"

using namespace App;
using namespace Game;
using namespace testing;

namespace {

TEST_F(Tour, ANewPlayerAgreesIsTaughtAndFindsTheGardenAgainAfterAPowerCut) {
    // The terms come first, and the backend learns of the new player.
    options.config.insert(1, R"("tutorial": true, )");
    givesConsent = false;
    ASSERT_EQ(Load(), "ConsentAlert");
    Play("click okButton");
    Arrive();
    EXPECT_THAT(Play("connection online"), ElementsAre(HasSubstr("online, registered as player-")));
    EXPECT_THAT(backend.Requests("/gdprAccept"), SizeIs(1));

    // After the letter, arrows lead from the first merge to the first mist.
    EXPECT_EQ(Dialogs(), "IntroLetterDialog");
    Play("listen");
    player->Memory<LessonWish>().learns = true;
    Until(
        "the lesson ends", [] { return World().gameScenarioController->TryGetScenario("Garden_1")->IsComplete(); },
        600);
    EXPECT_THAT(Play(""), IsSupersetOf({HasSubstr("merge"), HasSubstr("heal")})) << "among the sounds";
    EXPECT_THAT(backend.Records("analytics"), Contains(HasSubstr("tutorial_learned_merge")));

    // The power fails. The keepers and the lifted mist are still there.
    Play("frames 3");
    Kill();
    Arrive();
    EXPECT_TRUE(World().mistController->IsMistRemoved("MistGazebo_01"));
    EXPECT_EQ(EntityMetaDataController::GetName(*World().contentLayer->GetEntities("Keeper_1_1").at(0)), "Tavi");
    EXPECT_EQ(Count("Keeper_2_1"), 1);
}

TEST_F(Tour, AGardenerHatchesHarvestsShopsAndRestoresTheGazebo) {
    // The screen shows a green meadow.
    Arrive();
    const Screenshot view = Screenshot::Take();
    const auto isGreen = [](glm::u8vec4 pixel) { return pixel.g > pixel.r + 20 && pixel.g > pixel.b + 20; };
    EXPECT_GT(std::ranges::count_if(view.pixels, isGreen), view.pixels.size() / 20);

    // Three eggs make a keeper, which the first quest asks for.
    Play("dragcell -2 -2 -2 0 0.1");
    Wait(3);
    ASSERT_EQ(Count("Keeper_1_1"), 1);
    EXPECT_THAT(Play("quests garden_1"), ElementsAre(HasSubstr("1/1")));
    Do(ClaimQuest);
    Until("the next quest is presented", [] { return IsOnTop("NewQuestDialog"); }, 10);
    EXPECT_THAT(Play("quests garden_1"), ElementsAre(StartsWith("garden_1/1")));
    Play("wait 1; key Escape");
    Until("it is closed", IsFreeInGarden);

    // The keeper brings a drop of dew, and the drop turns dry ground green.
    const int dryCells = World().gameFieldController->DryCellsLeft();
    player->Memory<LessonWish>().learns = true;
    Until("ground is healed", [&] { return World().gameFieldController->DryCellsLeft() < dryCells; });
    player->Memory<LessonWish>().learns = false;

    // Coins go from the board into the purse, and buy an egg in the market.
    Play("spawn Coin_3 -2 1");
    Wait(1);
    Do(TakeBigMoney);
    Until("the coins are in the purse", [] { return Purse("Coin") >= 20; }, 10);
    const int coins = Purse("Coin"), eggs = Count("Keeper_1_0");
    Click("market/button");
    Click("keeper_1_gold/opened/buyButton");
    CloseDialog(*player, "MarketDialog");
    Wait(1);
    EXPECT_EQ(Purse("Coin"), coins - 20);
    EXPECT_EQ(Count("Keeper_1_0"), eggs + 1);

    // Three keepers become one in the keeper book, and the album has new cards to turn.
    Play("spawn Keeper_1_1 -2 -1 2");
    Wait(1);
    Click("dragonBook/button");
    Click("titleForceView");
    EXPECT_THAT(Texts(), HasSubstr("Keepers lift the mist with their power."));
    Click("Keeper_1_1.0/mergeButton");
    Until("the keepers have merged", [] { return Count("Keeper_1_2") == 1 && IsFreeInGarden(); }, 20);
    EXPECT_EQ(Count("Keeper_1_1"), 0);
    Do(TurnAlbumCards);

    // Their power lifts two mists, and they rebuild the gazebo behind them.
    Play("spawn Keeper_2_2 -2 -1 2");
    player->Memory<LessonWish>().learns = true;
    Until(
        "the gazebo stands",
        [] { return World().Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->revived; }, 300);
    player->Memory<LessonWish>().learns = false;
    Until("the cheers are over", IsFreeInGarden);

    // A player who does nothing gets a hint.
    Play("sweep; spawn Shell_0 -3 0; spawn Shell_0 -2 0; spawn Shell_0 -2 -1; look -2 -1 4.5; frames 2; away 60");
    Wait(8);
    EXPECT_THAT(World().arrowsController->GetLockedEntities(),
                Contains(Property(&GameEntity::Type, EntityType("Shell_0"))));
}

TEST_F(Tour, ALevelCostsEnergyAndPaysWithRewardsAndATimeChest) {
    Arrive();
    const int energy = Purse("Energy");

    // From the map into the first level.
    player->Memory<LevelWish>().id = "level_1";
    Until("the level runs", [] { return !IsIn(GameLevelType::Garden); });
    EXPECT_LT(Purse("Energy"), energy);

    // It is won, and its rewards come home in an orb.
    Until("it is home again", [] { return IsIn(GameLevelType::Garden) && Count("RewardOrb") > 0; }, 300);
    EXPECT_EQ(AppManager::profile->LevelsProgress(), 1);

    // The chest opens once its time has passed, and the device would have told of that.
    ASSERT_EQ(AppManager::timeChests->DepositsCount(), 1);
    Wait(2);
    Do(TendTimeChests);
    EXPECT_THAT(Play("notifications"), Contains(HasSubstr("hest")));
    Play("away 86400");
    Arrive();
    Do(TendTimeChests);
    Wait(1);
    EXPECT_EQ(AppManager::timeChests->DepositsCount(), 0);
    EXPECT_EQ(Count("TimeChestOrb"), 1);

    // The second level is given up.
    player->Memory<LevelWish>().id = "level_2";
    Until("the level runs", [&] { return !IsIn(GameLevelType::Garden) && player->Memory<LevelWish>().id.empty(); });
    Play("click exit/button; wait 0.5; click toGardenButton");
    Until("it is home again", [] { return IsIn(GameLevelType::Garden); }, 10);
    EXPECT_EQ(AppManager::profile->LevelsProgress(), 1);
}

TEST_F(Tour, TheWorldOutsideSendsGiftsAndOffersAndHearsFromThePlayer) {
    // A present opens by itself. A day later the player fetches the first daily gift and the letter of welcome.
    ASSERT_TRUE(Post("present all",
                     R"({"presentId": "a", "message": {"en": "Hello"}, "content": {"currencies": {"Gem": 50}}})"));
    Arrive();
    EXPECT_EQ(Dialogs(), "PresentAlert");
    EXPECT_EQ(AppManager::mail->GetUnreadLettersCount(), 1);
    Play("away 86400");
    Arrive();
    player->Memory<ServiceWish>().fetches = true;
    Until("all is fetched", [] {
        return AppManager::dailyRewardsManager->DaysPassed() == 1 && AppManager::mail->GetUnreadLettersCount() == 0 &&
               IsFreeInGarden();
    });
    EXPECT_EQ(Purse("Gem"), 10 + 50);

    // An offer is paid for in the store.
    Play("sale StarterPack");
    Wait(1);
    Click("saleWidgets/StarterPack");
    Click("buyButton");
    Click("sheet/buy");
    Click("okButton");
    EXPECT_GT(Purse("Gem"), 10 + 50);
    EXPECT_EQ(Count("StarterPackOrb"), 1);
    EXPECT_THAT(Play("sales"), IsEmpty());

    // The back of the subscription's card tells what it brings in all.
    for (const char* button : {"market/button", "Gems"}) Click(button);
    Click("gem_calendar/subscriptionCardTransform/infoButton");
    Wait(1);
    EXPECT_THAT(Texts(), HasSubstr("Gems over the month: "));
    Click("closeBtn");
    Until("it is closed", IsFreeInGarden);

    // In the settings the player changes the language and writes to the help desk.
    for (const char* button :
         {"settings/button", "languageButton", "de", "LanguageSelectDialog/dialogContent/closeButton"})
        Click(button);
    EXPECT_THAT(Texts(), HasSubstr("Einstellungen"));
    Click("supportButton");
    Click("input");
    Play("type Danke");
    Click("send");
    EXPECT_THAT(HelpDesk::Current().Messages(), SizeIs(1));
}

TEST_F(Tour, AFestivalAndAnIslandComeAndGo) {
    Arrive();
    Play("event-qualify festival; event-qualify october; away 172800");
    Arrive();
    Play("event-points festival 100; wallet Currency_october 12");

    // The festival's ladder explains its ticket and its grand prize.
    Until("the festival is announced", IsFreeInGarden);
    for (const char* button : {"eventWidgets/festival", "stage0/premiumCard/content/noTicket"}) Click(button);
    EXPECT_TRUE(Player::Find("buyPremiumTooltip"));
    Click("keyRewardInfoButton");
    EXPECT_THAT(Play("labels keyRewardTooltip"), Contains(HasSubstr("Keeper")));
    ScrollTo(*player, *AppManager::dialogManager->FindDialog<BattlePassProgressDialog>()->listScroller,
             AppManager::battlePass->GetMaxStage("festival"));
    Click("infoButton");
    EXPECT_THAT(Play("labels keeperInfoTooltip"), Contains(HasSubstr("Keeper")));

    // The player takes the festival's first gifts, buys prizes, and sails to the island and back.
    player->Memory<EventWish>() = {.takesPart = true, .secondsOnIsland = 8};
    Until("it is on the island", [] { return IsIn(GameLevelType::EventLocation); });
    Until("it is home again", [] { return IsIn(GameLevelType::Garden); });
    EXPECT_GT(Holdings::OfProfile().Of("gifts festival"), 0);
    EXPECT_GT(Holdings::OfProfile().Of("prizes october"), 0);

    // Four weeks later both have ended, and their buttons are gone.
    for (int week = 0; week < 4; ++week) Play("away 604800");
    Arrive();
    for (const char* id : {"festival", "october"})
        Until("the event has ended", [&] { return AppManager::events->GetInfo(id).IsIn(EventStateId::Finished); });
    Wait(1);
    EXPECT_FALSE(Player::Find("eventWidgets/festival") || Player::Find("eventWidgets/october"));
}

}  // namespace
