#include "app/AppManager.h"
#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/ui/ChooseRewardsDialog.h"
#include "engine/render/Screen.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/AnimationsConfig.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/designs/LevelRows.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/HealPowerController.h"
#include "game/merge/ScoreController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "game/touch/InputTools.h"
#include "game/views/entity/GameEntityView.h"
#include "levels/GameTimeLevelController.h"
#include "levels/StartLevelManager.h"
#include "levels/StatisticsController.h"
#include "levels/ui/LevelExitDialog.h"
#include "levels/ui/LevelMapDialog.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Player.h"
#include "tests/player/skills/LevelSkills.h"
#include "tests/support/DeedTest.h"
#include "tools/packer/tables/StoredTables.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/effects/UiCustomTooltip.h"
#include "ui/messages/GameMessagesController.h"
#include "wiki/KnownEntitiesController.h"

using namespace Game;
using namespace testing;
using App::AppManager;

namespace {

App::ProfileManager& Profile() { return *AppManager::profile; }
const std::string& StageId() { return GameStageController::current->StageConfig()->id; }
int Amount(const std::string& currency) { return AppManager::currency->GetAmount(currency); }
float TimeLeft() { return GameTimeLevelController::Current()->Timer().CurrentTimer(); }

// Those that wait in the profile, and those in the garden's orbs.
int Rewards() {
    int count = Profile().GetRewardsListBySource(App::ProfileManager::RewardSource::Level).FullCount();
    for (const GameEntity* orb : World().contentLayer->GetEntities(EntityType("RewardOrb")))
        for (const EntityPack& pack : orb->Get<Storehouse>()->First()->content) count += std::ssize(pack);
    return count;
}

std::string LevelInTheMiddleOfTheMap() {
    const auto distance = [](BaseLevelMapDialogCard* card) {
        RectTransform& place = card->Rectangle();
        return std::abs(place.ScreenPoint(place.LocalRect().Center()).x - Screen::Current().Area().Center().x);
    };
    const LevelMapDialog& map = *::Ref(AppManager::dialogManager->FindDialog<LevelMapDialog>());
    return std::ranges::min(map.cardsList->Renderers(), {}, distance)->Data()->config->id;
}

void GoHome(GameTest& game) {
    Player(*game.driver).PlayUntil("it is home", [] {
        return GameStageController::IsWorldActive() && StageId() == "Garden";
    });
}

void WinAndGoHome(GameTest& game) {
    game.Play("quest-done main");
    GoHome(game);
}

struct LevelFlow : GameTest {
    LevelFlow() {
        options.config = R"({"tutorial": false})";
        options.seed = 1;
    }

    // In long frames, and until the dialog can be used.
    void AwaitDialog(const std::string& name) {
        Player player(*driver);
        const auto isThere = [&] {
            const UI::BaseDialog* top = AppManager::dialogManager->Top();
            return top && top->AnalyticsName() == name && top->IsShown();
        };
        for (int waits = 0; waits < 400 && !isThere(); ++waits) player.Wait(0.25);
        ASSERT_TRUE(isThere()) << name;
        player.Wait(0.5);
    }
    void Restart() {
        Play("frames 2");
        Kill();
        Play("start");
    }
};

TEST_F(LevelFlow, ByTouchesFromTheMapToTheRewardsInTheGarden) {
    Play("start; profile LevelsProgress 3; events levelFinish");
    std::string line;
    const Subscription keeping = StatisticsController::AttemptEndEvent.Subscribe(
        [&](auto& statistics) { line = statistics.GetStatisticsTsv(); });
    Player player(*driver);
    player.Memory<LevelWish>().id = "level_4";
    player.PlayUntil("the level runs", [] { return GameStageController::IsWorldActive() && StageId() == "level_4"; });
    EXPECT_EQ(Amount("Energy"), 25);

    int merges = 0;
    player.PlayUntil("it is home", [&] { return GameStageController::IsWorldActive() && StageId() == "Garden"; });
    EXPECT_EQ(Profile().LevelsProgress(), 4);
    EXPECT_GT(Profile().GetLevelHighscore("level_4"), 0);
    EXPECT_GT(Rewards(), 0);
    EXPECT_EQ(AppManager::timeChests->DepositsCount(), 1);

    ASSERT_EQ(std::ranges::count(line, '\t'), 15) << line;
    EXPECT_THAT(line, StartsWith("4 \t 1 \t 0:"));
    EXPECT_THAT(line, HasSubstr("Flowerbed_5 x"));
    ASSERT_EQ(std::sscanf(line.c_str(), "%*d %*d %*s %*d %*d %*d %*d %d", &merges), 1);
    EXPECT_GT(merges, 2);
    EXPECT_THAT(printed,
                ElementsAre(AllOf(HasSubstr(fmt::format("\"mergeAmount\":{}", merges)), HasSubstr("\"quit\":false"))));
}

TEST_F(LevelFlow, NothingThatAWonLevelDoesByItselfCountsOrIsCheeredFor) {
    int cheers = 0;
    Play("level 5; frames 2");
    const Subscription messages = UI::GameMessagesController::MessageShownEvent.Subscribe([&](auto&&...) { ++cheers; });
    const Subscription news = AppManager::knownEntitiesController->AnnounceEvent.Subscribe([&](auto&) { ++cheers; });
    Play("quest-done main");
    AwaitDialog("Scores");
    EXPECT_EQ(cheers, 0);
    EXPECT_THAT(Play("quests star_3; count Star_0"), ElementsAre(HasSubstr("Active"), "0"));
}

TEST_F(LevelFlow, TheRewardThatCameHomeIsSeenWhereverThePlayerLeft) {
    Play("screen 480 1040; start; unmist");
    for (const char* left : {"look 7 -8 6", "look 5 0 4"}) {
        Play(fmt::format("{}; level 5; quest-done main; frames 3; leave; wait 3", left));
        const Entities orbs = World().contentLayer->GetEntities("RewardOrb");
        ASSERT_THAT(orbs, Not(IsEmpty()));
        const Vector2 place = InputTools::WorldToScreen(Vector2(orbs.back()->WorldPosition()));
        EXPECT_LT(glm::distance(place, Screen::Current().Size() / 2.f), 120) << left;
    }
}

TEST_F(LevelFlow, AChestWithoutRoomTellsWhyItCostsGems) {
    for (const char* chests : {"", "chest 0; chest 0; chest 0"}) {
        Play(fmt::format("{}; garden; level 6; quest-done main", chests));
        AwaitDialog("Scores");
        Play("key Escape; frames 1; key Escape");
        AwaitDialog("ChooseRewards");
        EXPECT_EQ(std::ranges::count(Play("labels card0"), "No room left.\nOpen it now?"), *chests != 0);
    }
}

struct ChestWithoutRoom : LevelFlow {
    void ExpectItTakesTheFreePlace(const std::string& before, const char* act) {
        const auto offer = [&](GameTest&) {
            Play("wallet Gem 100; chest 1; chest 1; chest 1");
            AppManager::timeChests->TryGetDeposit(0)->unlocked = true;
            Play("level 6; quest-done main");
            AwaitDialog("Scores");
            Play("key Escape; frames 1; key Escape");
            AwaitDialog("ChooseRewards");
            Play("wait 0.5; " + before);
        };
        const auto chests = [] {
            std::string held;
            for (int place = 0; const App::SharedDeposit chest = AppManager::timeChests->TryGetDeposit(place); ++place)
                held += chest->ChestType().ToString() + (chest->unlocked ? "! " : " ");
            int opened = Profile().GetRewardsListBySource(App::ProfileManager::RewardSource::LevelExtra).FullCount();
            for (Storehouse* orb : World().contentLayer->GetItems<Storehouse>())
                if (const EntityStorage* inside = orb->First())
                    opened += *inside->GetEntitiesAmount({"TimeChest_0_1"}).Find("TimeChest_0_1");
            return fmt::format("{}and {} for the garden", held, opened);
        };
        ExpectSavedWhole(*this, {.prepare = offer, .act = act, .watched = {"Gem"}, .look = chests, .seconds = 1});
        EXPECT_EQ(chests(), "TimeChest_0_1 TimeChest_0_1 TimeChest_0_0 and 1 for the garden");
        EXPECT_EQ(Amount("Gem"), 100);
    }
};

TEST_F(ChestWithoutRoom, TakesThePlaceThatThePlayerMakesForIt) {
    ExpectItTakesTheFreePlace("click card0/body/info; click timeChestsButton; wait 0.5", "click openButton");
}
TEST_F(ChestWithoutRoom, TakesThatPlaceAlsoWhenItWasBoughtAndIsGivenBack) {
    ExpectItTakesTheFreePlace(
        "click card0/body/buy; wait 0.5; click timeChestsButton; wait 0.5; click openButton; wait 1", "click card0");
}

TEST_F(LevelFlow, APurpleStarOpensAtHome) {
    Play("level 5; spawn PurpleStar_0 -1 -1; wait 1; tapthing PurpleStar_0; wait 1");
    EXPECT_THAT(Play("count PurpleStar_0"), ElementsAre("1"));
    EXPECT_THAT(Play("labels"), Contains("Comes home if you win"));
    Play("garden; sweep; spawn PurpleStar_0 -2 0; wait 1; tapthing PurpleStar_0; wait 1");
    EXPECT_THAT(Play("count PurpleStar_0"), ElementsAre("0"));
}

// One star in fourteen is purple.
TEST_F(LevelFlow, APurpleStarHealsAsItFallsAlsoWhereThereIsNoRoomForIt) {
    bool fell = false;
    for (int run = 0; run < 50 && !fell; ++run) {
        Play("level 5; wait 1");
        Play(fmt::format("spawn Shell_4 0 0 {}", World().gameFieldController->EmptyCellCount()));
        for (const char* quest : {"star_1", "star_2", "star_3"}) {
            Play(fmt::format("quest-done {}; frames 1", quest));
            fell |= testing::Matches(Contains(HasSubstr("PurpleStar")))(Play("holds QuestRewardOrb"));
            ASSERT_EQ(World().healPowerController->HasActivePower(), fell);
        }
        GameLevelControllerBase::BeginNewRun(*AppManager::instance->GetLevel(5));
    }
    EXPECT_TRUE(fell);
}

TEST_F(LevelFlow, APurpleStarThatFoundNoRoomComesHomeFromItsBubble) {
    Play(
        "level 5; sweep $PurpleStars; spawn PurpleStar_1 0 0; pack QuestRewardOrb 1 1 PurpleStar_0*2; quest-done main");
    AwaitDialog("Scores");
    Lines owed;
    for (const App::OwedReward& reward : AppManager::rewards->GetOwed().rewards)
        if (reward.entity.ToString().starts_with("PurpleStar")) owed.push_back(reward.entity.ToString());
    EXPECT_THAT(owed, UnorderedElementsAre("PurpleStar_0", "PurpleStar_0", "PurpleStar_1"));
}

TEST_F(LevelFlow, WhatIsOnItsWayAtTheWinStillEarnsItsStar) {
    const char* merge =
        "level 3; sweep; spawn Flowerbed_2 -2 -1; spawn Flowerbed_2 -2 -2; spawn Flowerbed_2 0 -3; wait 1; "
        "dragcell 0 -3 -1 -1";
    for (const auto& [deed, stars] : {std::pair(merge, 1),
                                      {"level 4; spawn HealItem_4 0 0; tapthing HealItem_4", 1},
                                      {"level 4; spawn HealItem_2 0 0; tapthing HealItem_2", 0}}) {
        Play(deed);
        ASSERT_EQ(GameLevelController::Current()->CalculateLevelStars(), 0) << deed;
        Play("quest-done main; wait 1");
        EXPECT_EQ(static_cast<int>(Profile().GetLevelStars(StageId())), stars) << deed;
    }
}

TEST_F(LevelFlow, SideQuestsAreStarsAndCardsAreBoughtAndGivenBack) {
    Play("level 6; quest-done star_1; quest-done star_3; sweep $PurpleStars; quest-done main");
    AwaitDialog("Scores");
    EXPECT_EQ(Profile().GetLevelStars("level_6"), App::LevelStars(3));
    const auto pictures = AppManager::dialogManager->Top()->Object().GetInTree<UI::UiEntityView>();
    ASSERT_THAT(pictures, SizeIs(1));
    EXPECT_EQ(pictures[0]->Entity(), EntityType("Chest_0")) << "the second quest wants chests";
    EXPECT_THAT(Play("labels starsView"), ElementsAre("0/3"));
    Play("click closeButton");
    EXPECT_THAT(Play("dialogs"), ElementsAre("Scores")) << "the score is seen first";
    EXPECT_THAT(Play("wait 1.5; dialogs"), ElementsAre("ChooseRewards")) << "one press is enough";

    Play("click card0");
    EXPECT_EQ(AppManager::timeChests->DepositsCount(), 1) << "the chest cannot be given back";
    Play("click card4; wait 0.5; click card4");
    EXPECT_EQ(Amount("Gem"), 10) << "a tap beside the price only turns the card";
    Play("click card4/body/buy");
    EXPECT_LT(Amount("Gem"), 10);
    EXPECT_GT(Rewards(), 0);
    Play("click card4");
    EXPECT_EQ(Amount("Gem"), 10);
    int free = 0;
    std::string last;
    for (const App::OwedReward& reward : AppManager::rewards->GetOwed().rewards) {
        if (!reward.deposit) free += reward.amount;
        last = reward.entity.ToString();
    }
    EXPECT_THAT(Play("events rewardsGot; click submit; start"), ElementsAre(HasSubstr(last)));
    EXPECT_EQ(Rewards(), free) << "though none of their cards was tapped";
    Restart();
    EXPECT_EQ(Rewards(), free);
}

// The free cards are taken first, because a restart would hand them over.
struct PricedCard : LevelFlow {
    void ExpectClickSavedWhole(bool isTaken) {
        const auto offer = [&](GameTest&) {
            Play("level 6; quest-done star_1; quest-done star_3; sweep $PurpleStars; quest-done main");
            AwaitDialog("Scores");
            Play("key Escape; frames 1; key Escape");
            AwaitDialog("ChooseRewards");
            for (const auto& card :
                 AppManager::dialogManager->FindDialog<App::ChooseRewardsDialog>()->rewardsList->Cards())
                if (card->GetReward()->ForFree() && card->State() != App::LevelRewardCardState::Chosen)
                    card->ClickedEvent.Raise(*card);
            if (isTaken) Play("click card4/body/buy; wait 0.3");
        };
        ExpectSavedWhole(*this, {.prepare = offer,
                                 .act = isTaken ? "click card4" : "click card4/body/buy",
                                 .watched = {"Gem"},
                                 .look = [] { return std::to_string(Rewards()); },
                                 .seconds = 0.1});
        EXPECT_EQ(Amount("Gem") == 10, isTaken);
    }
};

TEST_F(PricedCard, IsPaidAndGivenInOneSave) { ExpectClickSavedWhole(false); }
TEST_F(PricedCard, IsRefundedAndTakenBackInOneSave) { ExpectClickSavedWhole(true); }

TEST_F(LevelFlow, KilledAtAnyFrameFromTheWinToTheGardenThePlayerHasTheWholeWinOrTheLevel) {
    const auto look = [&] {
        // A game that ends between the last move and the win comes back to the level, which is won at once.
        if (GameStageController::current->IsComplete()) GoHome(*this);
        return fmt::format("{}: {} wins, stars {}, progress {}, {} rewards, {} chests", StageId(),
                           Profile().GetLevelWinsCount("level_1"), static_cast<int>(Profile().GetLevelStars("level_1")),
                           Profile().LevelsProgress(), Rewards(), AppManager::timeChests->DepositsCount());
    };
    // All rewards of the first level are free, and the player takes them one by one. The side quest that the win's
    // healing would finish is done before, and its star swept away, for the kind of that star is left to chance.
    ExpectSavedWhole(*this,
                     {.prepare = "level 1; quest-done star_3; wait 3; sweep $PurpleStars; spawn PurpleStar_0 0 0",
                      .act = WinAndGoHome,
                      .watched = {"Energy", "Gem"},
                      .look = look,
                      .seconds = 0.1});
    EXPECT_EQ(look(), "Garden: 1 wins, stars 1, progress 1, 7 rewards, 1 chests");
}

TEST_F(LevelFlow, AWinBehindTheExitDialogClosesItAndNoWayOutLosesTheRewards) {
    Play("level 1");
    ASSERT_THAT(Play("key Escape; wait 0.4; dialogs"), ElementsAre("LevelExitDialog"));
    EXPECT_THAT(Play("quest-done main; wait 0.5; dialogs"), Not(Contains("LevelExitDialog")));
    Play("leave");
    EXPECT_GE(Rewards(), 6);
    EXPECT_EQ(AppManager::timeChests->DepositsCount(), 1);
}

TEST_F(LevelFlow, NoWayOutGivesUpALevelThatIsWonWhileThePlayerIsAsked) {
    Play("start");
    AnimationsConfig::Current().defaultMergeAnimation.moveToRoot.duration = 2;
    const char* merge =
        "level 3; sweep; spawn Flowerbed_2 -2 -1; spawn Flowerbed_2 -2 -2; spawn Flowerbed_2 0 -3; wait 1; "
        "dragcell 0 -3 -1 -1; key Escape; wait 0.4; quest-done main";
    const char* chestAlert =
        "chest 0; chest 0; chest 0; level 6; key Escape; wait 0.4; click restartButton; wait 0.4; quest-done main";
    for (const auto& [won, answer] :
         {std::pair(merge, "toGardenButton"), {merge, "restartButton"}, {chestAlert, "content/confirm"}}) {
        Play(fmt::format("{}; click {}; wait 3", won, answer));
        EXPECT_TRUE(GameStageController::current->IsComplete()) << answer;
    }
}

TEST_F(LevelFlow, StartingOverNamesItsPriceOnlyWhenItHasOne) {
    Play("level time_level_1");  // which is free from now on until it is won
    for (const auto& [level, costs] : {std::pair("level_4", true), {"time_level_1", false}}) {
        const auto& dialog = AppManager::dialogManager->ShowDialog<LevelExitDialog>(
            {App::ResourcesProvider::LevelFactory->TryGetLevel(level)}, UI::Above);
        EXPECT_EQ(dialog.restartPrice->IsActiveInTree(), costs) << level;
        EXPECT_EQ(dialog.restartEnergyIcon->IsActiveInTree(), costs) << level;
        EXPECT_THAT(dialog.text->Object().Get<Label>()->Text(), HasSubstr(costs ? "energy again" : "no energy"));
    }
}

TEST_F(LevelFlow, ARunWhoseRestartIsPaidCanNoLongerBeWon) {
    Play("level 1; key Escape; wait 0.4; click restartButton; quest-done main; frames 3");
    EXPECT_EQ(Profile().GetLevelWinsCount("level_1"), 0);
    EXPECT_TRUE(Profile().GetLevelIsInProgress("level_1"));
}

TEST_F(LevelFlow, InItsLessonTheRewardsDialogPointsAtEachCardAndClosesOnlyWhenAllAreTaken) {
    Play("level 1; flag rewards_dialog_tutorial; quest-done main");
    AwaitDialog("Scores");
    Play("key Escape; frames 1; key Escape");
    AwaitDialog("ChooseRewards");
    const auto& cards = dynamic_cast<App::ChooseRewardsDialog&>(*AppManager::dialogManager->Top()).rewardsList->Cards();
    const auto hasArrow = [](const auto& card) { return UI::EffectOf(card->buy->Object()).ArrowPointer(); };
    for (const auto& card : cards) {
        if (card->IsFixed()) continue;
        EXPECT_FALSE(Player::Find("submit"));
        EXPECT_TRUE(hasArrow(card));
        EXPECT_EQ(std::ranges::count_if(cards, hasArrow), 1);
        card->ClickedEvent.Raise(*card);
    }
    EXPECT_TRUE(Player::Find("submit"));
    EXPECT_EQ(std::ranges::count_if(cards, hasArrow), 0);
    cards.back()->ClickedEvent.Raise(*cards.back());
    EXPECT_FALSE(Player::Find("submit"));
}

TEST_F(LevelFlow, WhatWaitsBehindTheMapStaysInTheGardenUnlessItConcernsTheWholeGame) {
    Play("start; click startLevelBtn; wait 1");
    UI::DialogManager& dialogs = *AppManager::dialogManager;
    ASSERT_TRUE(dialogs.IsShown<LevelMapDialog>());
    GameQuestController& quests = *GameQuestController::Current();
    quests.PresentQuestEvent.Raise(*quests.GetActiveQuests().front());
    dialogs.ShowDialog<UI::AlertDialog>({.title = "for everywhere"}, UI::Queued);

    Lines shown;
    const Subscription listening = UI::DialogManager::DialogShownEvent.Subscribe(
        [&](UI::BaseDialog& dialog) { shown.push_back(dialog.AnalyticsName() + " in " + StageId()); });
    AppManager::startLevelManager->PlayLevel(*AppManager::instance->GetLevel(1));
    AwaitDialog("AlertDialog");
    Play("wait 1; key Escape");
    AwaitDialog("LevelGoalDialog");
    EXPECT_THAT(shown, ElementsAre("AlertDialog in level_1", "LevelGoalDialog in level_1"));
}

TEST_F(LevelFlow, AWinWakesTheStrongestSleeperOnly) {
    Play("start; sweep; spawn CreatureHome_0 -2 0; spawn Keeper_1_1 -4 0; spawn Keeper_1_3 -4 1; wait 1; tire");
    const auto sleepers = [] {
        Lines types;
        for (const RestPlace* home : World().restController->GetItems())
            for (const RestPlaceResident& resident : home->residents) types.push_back(resident.guestType.ToString());
        return types;
    };
    for (int seconds = 0; seconds < 90 && sleepers().size() < 2; ++seconds) Player(*driver).Wait(1);
    ASSERT_THAT(sleepers(), UnorderedElementsAre("Keeper_1_1", "Keeper_1_3"));
    Play("level 2; quest-done main; frames 3; leave; wait 0.3");
    EXPECT_THAT(sleepers(), ElementsAre("Keeper_1_1"));
}

TEST_F(LevelFlow, TheMapIsLockedByItsFlagAndLeadsBackToTheNextLevel) {
    Play("start; flag LockLevelUntilPowerIs5; wait 0.5");
    EXPECT_THAT(Play("labels lifeForceLock"), ElementsAre(HasSubstr("0/5")));
    Player player(*driver);
    player.Click("startLevelBtn/button");
    player.Wait(0.5);
    EXPECT_FALSE(AppManager::dialogManager->HasDialog());

    Play("flag LockLevelUntilPowerIs5 off; wait 0.3; click startLevelBtn/button; wait 0.6");
    LevelMapDialog& map = *::Ref(AppManager::dialogManager->FindDialog<LevelMapDialog>());
    const auto arrows = [] {
        return std::pair<bool, bool>(Player::Find("buttonScrollToActualLevelLeft"),
                                     Player::Find("buttonScrollToActualLevelRight"));
    };
    EXPECT_THAT(arrows(), Pair(false, false));
    map.cardsList->ScrollTo(12, false);
    Play("frames 2");
    EXPECT_THAT(arrows(), Pair(true, false));
    Play("click buttonScrollToActualLevelLeft; wait 0.5");
    EXPECT_THAT(arrows(), Pair(false, false));

    // A phone that is turned still shows the next level, or the place to which the player has gone on.
    Play("screen 900 1600; frames 2");
    EXPECT_THAT(arrows(), Pair(false, false));
    Play("drag 700 800 100 800 0.3; wait 1");
    const float place = map.cardsList->ContentPosition().x;
    EXPECT_LT(place, -200);
    Play("screen 1600 900; frames 2");
    EXPECT_EQ(map.cardsList->ContentPosition().x, place);
}

TEST_F(LevelFlow, WhoWantsAChestOrAStepOnTheMapIsLedPastTheRaces) {
    Play("start; profile LevelsProgress 3");
    AppManager::startLevelManager->ShowNextNumberedLevel();
    Play("wait 0.6");
    EXPECT_EQ(LevelInTheMiddleOfTheMap(), "level_4");
}

TEST_F(LevelFlow, TheMapMakesTheRewardsOfOneCardSplashWhenALessonAsks) {
    Play("start");
    for (const int place : {-1, 0}) {
        AppManager::startLevelManager->SetCustomDialogSetting({{{true, place, true}}});
        AppManager::startLevelManager->ShowDialog();
        LevelMapDialog& map = *::Ref(AppManager::dialogManager->FindDialog<LevelMapDialog>());
        driver->WaitUntil("the map", [&] { return map.IsShown(); });
        Play("frames 2");
        const auto& card = dynamic_cast<LevelMapDialogCardOpened&>(*map.cardsList->TryGetRenderer(0));
        for (const UI::UiEntityView* reward : {card.guaranteedRewardView->entityInfoView->entityView.Get(),
                                               card.possibleRewardsContainer->FirstInTree<UI::UiEntityView>()})
            EXPECT_EQ(reward->View()->EntityTweenAnimator().HasAnimations(), place == 0);
        Play("key Escape; wait 0.5");
    }
}

TEST_F(LevelFlow, WonRacesShowOnTheMapAndLeaveTheirPlaceToTheNextLevel) {
    Play("start; profile LevelsProgress 3");
    for (int race = 0; race < 3; ++race) Play("level time_level_1; win; leave");
    Play("wait 0.5; click startLevelBtn/button; wait 1");
    EXPECT_THAT(Play("labels time_level_1"), IsSupersetOf({"Dew Hollow", "Wins 3/6", "Play again"}));
    EXPECT_THAT(Play("labels level_4"), IsSupersetOf({"Wins 0/3", "Play"}));

    // From now on it is a level like others, with its wishes for stars.
    EXPECT_THAT(Play("click time_level_1/cardTranform/cardFrameBg/buttonPlay; wait 2; labels LevelGoalDialog"),
                Contains("Merge the dew instead of tapping it"));
    EXPECT_EQ(GameLevelController::Current()->CalculateLevelStars(), 0);
}

TEST_F(LevelFlow, PointsOfRacesAreNoRecordOfTheLevelThatFollowsThem) {
    Play("start; profile LevelsProgress 3");
    for (int race = 0; race < 3; ++race) {
        Play("level time_level_1; dragcell 3 -3 1 -2; wait 1; quest-done main; frames 3");
        Play("dragcell -1 2 -1 1; wait 1");
        ASSERT_GT(World().Get<ScoreController>()->TotalScore(), 10) << "merges give points also after the win";
        GoHome(*this);
    }
    EXPECT_EQ(Profile().GetLevelHighscore("time_level_1"), 0);
}

TEST_F(LevelFlow, ALevelThatWasNeverWonIsNeverShownAsWon) {
    Play("start");
    LevelFactory& levels = *App::ResourcesProvider::LevelFactory;
    const int count = levels.NumLevels();
    Play(fmt::format("profile LevelsProgress {}", count));
    const auto stateOf = [&](std::string_view id) {
        return LevelMapDialogDataProvider::GetLevelType(*levels.TryGetLevel(id));
    };
    using enum LevelMapDialogLevelType;
    const GameLevelConfig& race = *levels.TryGetLevel("time_level_2");
    Profile().UpdateLevelIsInProgress(race.id, false);
    for (int win = 0; win < 3; ++win) Profile().IncreaseWinsCount(race);
    const std::string before = levels.GetLevel(race.index - 1)->id, behind = levels.GetLevel(race.index + 1)->id,
                      end = levels.GetLevel(count)->id;
    EXPECT_EQ(stateOf(end), Passed);
    // The next content has another level right behind a race, and one more at the end.
    const Orvalib::ParsedCSVListWrapper<GameLevelConfigRecord> news{
        {{.asset = "w", .id = "other", .index = race.index}, {.asset = "w", .id = "last", .index = count + 1}}};
    levels.AddLevelTable(Pack::ToMessagePack(news), "levels");
    EXPECT_EQ(stateOf("other"), Actual);
    for (const std::string& won : {before, behind, end, std::string("time_level_4")})
        EXPECT_EQ(stateOf(won), Passed) << won;
    EXPECT_EQ(stateOf("last"), NotPassed);
    Profile().IncreaseLevelAttempt("other");
    Profile().IncreaseWinsCount(*levels.TryGetLevel("other"));
    EXPECT_EQ(stateOf("last"), Actual);
}

TEST_F(LevelFlow, TheReportOfStatisticsGoesOnAfterARestart) {
    const auto report = [] {
        return ::Ref(GameStageController::current->Object().Get<StatisticsController>())->GetStatistics();
    };
    Play("level 1; wait 2; spawn Shell_2 0 0; spawn Keeper_1_1 0 0; wallet Coin 7; quest-done star_1; frames 2");
    const std::string before = report();
    EXPECT_THAT(before, AllOf(StartsWith("Time statistics:\n\tCurrent level number:1\n"), HasSubstr("\tCoin 7\n"),
                              HasSubstr("\tstar_1 2/2 completed 100%\n"),
                              ContainsRegex("Created keepers:\n\t.* created: 1\n")));
    StageUtils::SaveWorld();
    Restart();
    Player(*driver).Wait(4);
    const auto fromStartTime = [](const std::string& text) { return text.substr(text.find("Level start time")); };
    EXPECT_EQ(fromStartTime(report()), fromStartTime(before));
}

TEST_F(LevelFlow, TheIslandIsLeftByItsButtonOnlyAndReportsTheVisit) {
    const auto event = [](const char* name) { return HasSubstr(name); };
    EXPECT_THAT(Play("start; events eventLocationStart tap_exit_level eventLocationExit; island; wait 0.6"),
                ElementsAre(event("eventLocationStart")));
    EXPECT_THAT(Play("key Escape; frames 2"), IsEmpty());
    EXPECT_THAT(Play("click exit/button; start"), ElementsAre(event("tap_exit_level"), event("eventLocationExit")));
    EXPECT_EQ(StageId(), "Garden");
}

TEST_F(LevelFlow, TheIslandsMarketShowsTheCoinsThatItAsksFor) {
    Play(
        "start; wallet Coin 17; island; wait 0.6; click market/button; wait 0.6; click "
        "healitem_2_level/opened/buyButton");
    EXPECT_THAT(Play("wait 0.2; labels currencies/coins"), ElementsAre("2"));
}

TEST_F(LevelFlow, EachFreeRewardComesOnceWheneverTheGameEnds) {
    // All rewards of the first level are free.
    const auto win = [&](bool takesOne) {
        Play("level 1; quest-done main; frames 2");
        if (!takesOne) return;
        AwaitDialog("Scores");
        Play("key Escape; frames 1; key Escape");
        AwaitDialog("ChooseRewards");
        Play("click card1; click card0");  // takes one, and gives the guaranteed one back
    };
    win(false);
    Restart();
    const int all = Rewards();
    EXPECT_GT(all, 1);
    Restart();
    EXPECT_EQ(Rewards(), all);

    Quit();
    const TempFolder anotherPlayer;
    options.data = anotherPlayer.path;
    win(true);
    Restart();
    EXPECT_EQ(Rewards(), all);
    Quit();
}

TEST_F(LevelFlow, ALevelResumesButANewRunNeverBringsBackTheOldOne) {
    Play("level 1; sweep $HealItems; spawn Shell_2 0 0");
    StageUtils::SaveWorld();
    Restart();
    EXPECT_THAT(Play("count Shell_2"), ElementsAre("1"));
    Player(*driver).Wait(4);
    AppManager::profile->IncreaseWinsCount(*AppManager::instance->GetLevel(1));  // until then it restarts for nothing

    // The game ends while the energy still flies.
    Play("key Escape; wait 0.4; click restartButton");
    EXPECT_EQ(Amount("Energy"), 27);
    Restart();
    EXPECT_EQ(StageId(), "level_1");
    EXPECT_THAT(Play("count Shell_2; wallet Energy"), ElementsAre("0", "27"));
}

TEST_F(LevelFlow, AGameThatEndsWhileTheEnergyFliesBeginsTheLevelOnlyAtTheNextStart) {
    Play("start; wait 0.5; click startLevelBtn/button; wait 0.6; click buttonPlay; wait 0.2");
    Quit();
    EXPECT_THAT(log.TakeWarnings(), IsEmpty());
    Play("start");
    EXPECT_EQ(StageId(), "level_1");
}

TEST_F(LevelFlow, WithoutEnergyNothingStartsAndNothingStaysLocked) {
    Play("start; wallet Energy 2; wait 0.5; click startLevelBtn/button; wait 0.6; click buttonPlay; wait 0.4");
    EXPECT_THAT(Play("dialogs"), Contains(HasSubstr("Energy")));
    Play("key Escape; wait 0.3; click buttonBack");
    EXPECT_FALSE(Profile().GetLevelIsInProgress("level_1"));
    EXPECT_EQ(Amount("Energy"), 2);
}

TEST_F(LevelFlow, TheThirdWinPaysTheReplayRewardOnce) {
    Play("level 2");
    for (const int expected : {0, 0, 2, 2}) {
        Play("win");
        EXPECT_EQ(Rewards(), expected);
    }
}

TEST_F(LevelFlow, ALessonPaysItsMoneyAlsoWhenTheGameEndsBeforeItsDialog) {
    Play("level before_garden_level_1; quest-done main; frames 2");
    Restart();
    EXPECT_EQ(StageId(), "before_garden_level_2");
    EXPECT_EQ(Amount("Coin"), 5);

    Play("quest-done main");
    Player(*driver).PlayUntil("the next lesson",
                              [] { return GameStageController::IsWorldActive() && StageId().ends_with("3"); });
    Restart();
    EXPECT_EQ(Amount("Coin"), 15);
    EXPECT_EQ(Amount("Gem"), 12);
}

TEST_F(LevelFlow, TimeRunsOutIsFreeOnceAndALostRaceLeadsToTheMap) {
    const auto runOut = [&] {
        driver->program.Step(TimeLeft() + 1);
        AwaitDialog("BuyTimeDialog");
    };
    Play("start; profile LevelsProgress 3; level time_level_1; dragcell 3 -3 1 -2; wait 1");
    runOut();
    Play("click buyTimeButton");
    EXPECT_EQ(Amount("Gem"), 10);
    Restart();
    EXPECT_NEAR(TimeLeft(), 30, 0.2) << "the bought time was saved at once";
    EXPECT_THAT(Play("score"), ElementsAre("10"));
    Player(*driver).Wait(4);

    runOut();
    Play("wallet Gem 16; click buyTimeButton; wait 0.4; click buttonConfirmation");
    EXPECT_NEAR(TimeLeft(), 30, 0.2);

    runOut();
    Play("click buyTimeButton; wait 0.4; key Escape; wait 0.4");
    EXPECT_FALSE(GameTimeLevelController::Current()->IsLevelActive()) << "15 gems are more than the player has";
    EXPECT_EQ(Amount("Gem"), 1);
    EXPECT_THAT(Play("click closeButton; start; dialogs"), ElementsAre("LevelMapDialog"));
}

TEST_F(LevelFlow, ARaceIsWonByWhatWasDroppedInTimeThoughItLandsLaterAndByNothingElse) {
    const char *goal = "spawn HealItem_2 0 0; spawn HealItem_2 1 0; spawn HealItem_2 4 0",
               *onTheWay =
                   "spawn HealItem_2 0 0; spawn HealItem_2 1 0; spawn HealItem_1 2 1; spawn HealItem_1 3 0; "
                   "spawn HealItem_1 4 0";
    for (const auto& [things, left, wins] :
         {std::tuple(goal, 0.1f, true), {onTheWay, 0.1f, true}, {goal, 0.f, false}}) {
        Play(fmt::format("start; profile LevelsProgress 3; level time_level_1; sweep; {}", things));
        driver->program.Step(TimeLeft() - 0.5);
        Play("carry 4 0 2 0");
        driver->WaitUntil("the last moment", [left] { return TimeLeft() <= left; });
        Play("frames 1; drop; wait 4");
        EXPECT_THAT(Play("quests main"), ElementsAre(HasSubstr(wins ? "Completed" : "Active"))) << things;
        EXPECT_THAT(Play("dialogs"), ElementsAre(wins ? "TimeLevelReward" : "BuyTimeDialog")) << things;
    }
}

TEST_F(LevelFlow, ARaceIsWonByWhatATapHasSentInTimeAlsoIfTheHandTookUpAnotherThingSince) {
    Play(
        "start; profile LevelsProgress 3; level time_level_1; sweep; spawn HealItem_2 0 0; spawn HealItem_2 1 0; "
        "spawn HealItem_2 4 0; spawn HealItem_0 -2 0; wait 1; tapcell 4 0");
    driver->program.Step(TimeLeft() - 0.5);
    driver->WaitUntil("the last moment", [] { return TimeLeft() <= 0.2; });
    Play("tapcell 2 0; carry -2 0 -2 3; drop");
    EXPECT_LE(TimeLeft(), 0);
    Play("wait 4");
    EXPECT_THAT(Play("dialogs"), ElementsAre("TimeLevelReward"));
}

TEST_F(LevelFlow, ANearlyLostRaceHintsAtTheFirstThingThatTheMarketHasForIt) {
    for (const auto& [race, hint] : {std::pair(1, "HealItem_2"), {2, "AlarmClock_0"}, {3, ""}, {4, "HealItem_3"}}) {
        Play(fmt::format("start; profile LevelsProgress 15; level time_level_{}", race));
        Player(*driver).Wait(8);
        ASSERT_TRUE(GameTimeLevelController::Current()->IsLevelActive());
        if (race == 4) {
            AppManager::marketManager->FillProductSet(App::ProductSet::TIME_LEVEL,
                                                      {"healitem_2_level", "healitem_3_level"});
            App::MarketProduct& soldOut = *AppManager::purchaseManager->TryGetProduct("healitem_2_level");
            soldOut.refillable.maxQuantity = 1;
            soldOut.TakeOneFromStock();
        }
        driver->program.Step(TimeLeft() * 0.75);
        Play("frames 2");
        std::string shown;
        for (const UI::UiCustomTooltip* bubble : Frame::Current().Root().GetInTree<UI::UiCustomTooltip>())
            shown += bubble->entityView->Entity().ToString();
        EXPECT_EQ(shown, hint) << race;
        Play("garden");
    }
}

TEST_F(LevelFlow, ADoubleThatWasNotPaidIsNotGiven) {
    Play("start; wallet Gem 0; level time_level_1; quest-done main");
    AwaitDialog("TimeLevelReward");
    Play(
        "click doubleRewardButton; wait 0.4; click NotEnoughGemsDialog/dialogContent/closeButton; wait 0.4; click "
        "continueButton; start");
    EXPECT_EQ(Rewards(), 1);

    Play("wallet Gem 6; level time_level_1; quest-done main");
    AwaitDialog("TimeLevelReward");
    Play("click doubleRewardButton; wait 0.4; click buttonConfirmation");
    Restart();
    EXPECT_EQ(Rewards(), 3);
    EXPECT_EQ(Amount("Gem"), 0);
}

const Deed deeds[] = {
    {.name = "Start",
     .prepare = "wait 0.5; click startLevelBtn/button; wait 0.6",
     .act = "click buttonPlay",
     .watched = {"Energy"},
     .look = [] { return StageId(); },
     .seconds = 1.4},
    {.name = "WinARace",
     .prepare = "profile LevelsProgress 3; level time_level_1",
     .act = WinAndGoHome,
     .look =
         [] {
             // A game that ends between the last move and the win comes back to the level, which is won at once.
             const bool isWon = GameTimeLevelController::Current() &&
                                GameTimeLevelController::Current()->quests->GetActiveQuests().front()->IsComplete();
             return std::to_string(isWon ? 1 : Rewards());
         },
     .seconds = 0.1},
};
INSTANTIATE_TEST_SUITE_P(Levels, DeedTest, ValuesIn(deeds), Deed::Name);

}  // namespace
