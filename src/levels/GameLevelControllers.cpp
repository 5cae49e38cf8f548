#include "levels/GameLevelControllers.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "analytics/game/PVAnalyticsValueFilter.h"
#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "economy/chests/TimeChestManager.h"
#include "engine/core/ComponentClass.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityFactory.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/land/HealPowerController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/merge/MergeController.h"
#include "game/merge/ScoreController.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "levels/GardenLoadActions.h"
#include "levels/StatisticsController.h"

using namespace App;

namespace Game {
namespace {

constexpr int mostFillFailures = 20;
const EntityChainId purpleStars("PurpleStars");

EntityTypeList FillOptions(const FillLevelConfig& fill) {
    EntityTypeList options;
    for (const FillLevelChainConfig& entry : fill.chains) {
        const GameEntityChain* chain = EntityFactory::Current().chains.TryGetChain(entry.chain);
        if (!chain) continue;
        const int last = std::min(entry.chainLevelMax, chain->Length() - 1);
        for (int place = std::max(entry.chainLevelMin, 0); place <= last; ++place)
            options.push_back(chain->GetTypeByIndex(place));
    }
    return options;
}

// On the board, and in the bubbles of those that found no room there. What a dome holds is for sale.
EntityPack PurpleStarsIn(const GameContentLayer& level) {
    EntityPack stars = PackOf(level.GetEntities(purpleStars));
    const EntityFilter isPurpleStar(purpleStars, false);
    const auto isOpen = [](const Storehouse& holder) { return !holder.entity->description.doubleMergeContainer; };
    for (const Storehouse* holder : level.GetItems<Storehouse>(isOpen))
        for (const auto [name, storage] : holder->storageMap)
            for (const EntityPack& pack : storage.content)
                for (const LazyEntity& item : pack)
                    if (item.id.empty() && isPurpleStar.CheckEntityType(item.type)) stars.push_back(item);
    return stars;
}

bool IsMain(const GameQuest& quest) { return quest.Chain() == GameLevelControllerBase::MAIN_QUEST_CHAIN; }

}  // namespace

COMPONENT(GameLevelController)
COMPONENT(TutorialLevelController)

// ---- Every level ----

void GameLevelControllerBase::BeginNewRun(const GameLevelConfig& level) {
    if (GameLevelControllerBase* running = CurrentLevel(); running && running->gameLevelConfig == &level) {
        running->persistence->SetEnabled(false);
        running->DisableLevel();
    }
    Orvalib::PersistenceManager::Clear(Orvalib::PKey::Create(level.id, Orvalib::PKey::Type::Game));
    AppManager::profile->UpdateLevelIsInProgress(level.id, true);
}

GameStageController::Plan GameLevelControllerBase::Prepare() {
    gameLevelConfig = &dynamic_cast<GameLevelConfig&>(*ConfigToLoad);
    const bool reset = !AppManager::profile->GetLevelIsInProgress(gameLevelConfig->id);
    AppManager::profile->UpdateLevelIsInProgress(gameLevelConfig->id, true);
    return {gameLevelConfig, reset};
}

void GameLevelControllerBase::StartUp() {
    using enum GameControllerId;
    GameStageController::StartUp();
    backButtonEnabled = false;
    PVAnalyticsEvent(AEvent::levelStart, {{"level", *gameLevelConfig}}).Send();
    gameManager->SetControllerWhiteList(~(Stamina | EntitySell | Grow | NewShopItems | Goals), this);
    KeepScore();
}

void GameLevelControllerBase::OnExitWorld() {
    StopRoutines();
    GameStageController::OnExitWorld();
}

void GameLevelControllerBase::KeepScore() {
    const auto store = [this](int total) { AppManager::profile->UpdateLevelScore(gameLevelConfig->id, total); };
    if (Reset()) store(0);
    gameManager->Get<ScoreController>()->SetTotalScore(AppManager::profile->GetLevelScore(gameLevelConfig->id));
    keepingScore = gameManager->Get<ScoreController>()->ScoreUpdateEvent.Subscribe(store);
}

void GameLevelControllerBase::RecordWin(const GameLevelConfig& level) {
    ProfileManager* profile = AppManager::profile;
    profile->UpdateLevelIsInProgress(level.id, false);
    const int winsBefore = profile->GetLevelWinsCount(level.id);
    profile->IncreaseWinsCount(level);
    if (level.IsTutorialLevel()) {
        // The lessons before the garden follow each other, also across a restart.
        if (!level.nextLevel.empty()) profile->UpdateLevelIsInProgress(level.nextLevel, true);
        return;
    }
    if (!level.IsStillTimeLevel(profile->GetLevelStageWinsCount(level.id)) && level.index >= profile->LevelsProgress())
        profile->SetLevelsProgress(level.index);

    // The races of a time level are not counted among its wins.
    const int wins = profile->GetLevelWinsCount(level.id);
    if (wins == winsBefore || wins != level.replaysCount) return;
    if (std::optional<Reward> reward = level.replaysRewards.GetOnlyReward(level.id + "_replays_reward"))
        reward->Apply();
}

const GameQuestData* GameLevelControllerBase::Goal() const { return gameLevelConfig->Goal(); }

void GameLevelControllerBase::EnableLevel() {
    isLevelActive = true;
    for (GameQuest* quest : quests->GetActiveQuests())
        if (quest->IsComplete()) OnQuestComplete(*quest);
}

void GameLevelControllerBase::OnQuestComplete(GameQuest& quest) {
    if (IsMain(quest) && isLevelActive) OnLevelComplete();
}

void GameLevelControllerBase::OnLevelComplete() {
    if (std::exchange(levelComplete, true)) return;
    backButtonEnabled = false;
    DisableLevel();
    StartRoutine(LevelEndingCoroutine());
}

// It waits one frame at least, so that the side quests also count the move that has won the level, with merges that
// were dropped before it and dew that still flies. What the ending itself heals and lays down counts for none of them.
Routine GameLevelControllerBase::LevelEndingCoroutine() {
    co_await Until([this] { return gameManager->mergeController->ProcessLock().GetLockedEntities().empty(); });
    gameManager->healPowerController->ForceHealPromisedCells();
    quests->End();
    Win();
    EndingEvent.Raise();
}

Routine GameLevelControllerBase::FillEmptyCellsWithRandomStuff() {
    const FillLevelConfig& fill = gameLevelConfig->fillLevelConfig;
    const AppConfig& usual = AppManager::configManager->appConfig;
    const float interval = fill.interval < 0.01f ? usual.randomFillInterval : fill.interval;
    const int planned = fill.totalSpawns == 0 ? usual.randomFillCount : fill.totalSpawns;
    const EntityTypeList options = FillOptions(fill);
    if (options.empty()) co_return;

    const GameFieldContentController& field = *gameManager->gameFieldController;
    CandidateCells cells = field.GetSortedEmptyCells({});
    co_await GameYield::WaitFor(interval);
    for (int placed = 0, failures = 0; placed < planned && failures < mostFillFailures;) {
        const EntityType type = options[Orvalib::RandomUtility::Range(0, static_cast<int>(options.size()))];
        const std::optional<Cell> place = field.FindPlaceInEmptyCells(type, cells);
        if (!place) {
            ++failures;
            continue;
        }
        gameManager->contentLayer->Create(type, *place);
        CellFilledEvent.Raise();
        ++placed;
        co_await GameYield::WaitFor(interval);
    }
    co_await GameYield::WaitFor(interval);
}

void GameLevelControllerBase::RunWorldExitCommand() {
    if (levelComplete) return;
    PVAnalyticsEvent(AEvent::tapExitLevel, {{"level", gameLevelConfig->id}}).Send();
    ExitRequestedEvent.Raise();
}

void GameLevelControllerBase::ExitLevel() {
    AppManager::rewards->PayOwed();
    LevelExitEvent.Raise();
}

// ---- Numbered levels ----

GameStageController::Plan GameLevelController::Prepare() {
    statisticsController = &RequireComponent<StatisticsController>();
    HardcodeQuestsReward(*ConfigToLoad, starRewardRule);
    return GameLevelControllerBase::Prepare();
}

void GameLevelController::StartUp() {
    GameLevelControllerBase::StartUp();
    // A purple star opens at home, for here its treasure would stay behind. It falls in place of a star that would heal
    // land, so it does that as it falls.
    gameManager->Get<ExtractionController>()->SetExternalLock(this, EntityFilter(purpleStars, false));
    untilDestroyed +=
        quests->RewardsSpawnedEvent.Subscribe([this](const EntityTypeList& rewards, const SpawnResult& spawned) {
            const int light = EntityFactory::Current().GetEntityDescription("Star_0")->healSource;
            for (const EntityType reward : rewards)
                if (EntityFilter(purpleStars, false).CheckEntityType(reward))
                    gameManager->healPowerController->SpawnHealPowers(light, spawned.source);
        });
    EnableLevel();
}

void GameLevelController::BeginPlay() {
    backButtonEnabled = !IsComplete();
    statisticsController->InitAllModules();
    PlayBeganEvent.Raise(*this);
}

std::vector<Ref<GameQuest>> GameLevelController::MissedQuests() const {
    std::vector<Ref<GameQuest>> missed;
    for (GameQuest* quest : quests->GetActiveQuests())
        if (!IsMain(*quest) && !quest->IsComplete()) missed.emplace_back(quest);
    return missed;
}

int GameLevelController::CalculateLevelStars() const {
    return MAX_QUEST_COUNT - static_cast<int>(MissedQuests().size());
}

// The rewards are rolled before the win is counted, for the first win has some of its own.
void GameLevelController::Win() {
    rewards = AppManager::rewards->GameLevel.Get(*gameLevelConfig);
    LevelWonGameInvoke();
    AppManager::gardenLoadActionManager->AddGardenLoadActions(
        std::make_unique<AwakeTheMostPowerfulKeeperAfterLoadAction>());

    numStars = CalculateLevelStars();
    LevelWinWithStarsEvent.Raise(*gameLevelConfig, GetLevelStarsBitMask(numStars));
    AppManager::profile->UpdateLevelStars(gameLevelConfig->id, GetLevelStarsBitMask(numStars));
    followingPurpleStars = StartRoutine(FollowPurpleStars());
    gameManager->healPowerController->ForceHealAllCells();
}

// Until the rewards are offered, the player may still merge purple stars.
Routine GameLevelController::FollowPurpleStars() {
    while (true) {
        OweRewards();
        const EntityTypeList owed = TypesOf(PurpleStarsIn(*gameManager->contentLayer));
        co_await Until([&] { return TypesOf(PurpleStarsIn(*gameManager->contentLayer)) != owed; });
    }
}

SharedRewards GameLevelController::GetNotClaimedPurpleStarsAsReward() const {
    SharedRewards stars;
    for (const LazyEntity& star : PurpleStarsIn(*gameManager->contentLayer))
        stars.push_back(std::make_shared<EntityReward>(star.type, star.id));
    return stars;
}

GameLevelController::RewardsOffer GameLevelController::OweRewards() {
    RewardsOffer offer;
    if (const SharedReward& guaranteed = rewards.guaranteed) {
        offer.rewards.push_back(guaranteed);
        if (guaranteed->ForFree())
            offer.preselectedRewards.push_back({guaranteed, TimeChestManager::IsTimeChest(guaranteed->entity)});
    }
    for (const SharedReward& star : GetNotClaimedPurpleStarsAsReward()) {
        offer.rewards.push_back(star);
        offer.preselectedRewards.push_back({star, true});
    }
    std::ranges::copy(rewards.possible, std::back_inserter(offer.rewards));
    AppManager::rewards->Owe(offer.rewards);
    return offer;
}

GameLevelController::RewardsOffer GameLevelController::OfferRewards() {
    StopRoutine(followingPurpleStars);
    return OweRewards();
}

void GameLevelController::Finish(const SharedRewards& chosen) {
    std::vector<Reward> got;
    for (const SharedReward& reward : chosen) got.push_back(*reward);
    for (const OwedReward& left : AppManager::rewards->GetOwed().rewards)
        if (!left.taken) got.emplace_back(left.entity, left.id).amount = left.amount;
    PVAnalyticsEvent(AEvent::rewardsGot, {{"rewards", got}, {"level", gameLevelConfig->index}}).Send();
    SendLevelFinish(numStars, true);
    statisticsController->Deactivate();
    ExitLevel();
}

void GameLevelController::SendLevelFinish(int stars, bool isLevelFinished) {
    PVAnalyticsEvent event = statisticsController->GetAnalytics(AEvent::levelFinish);
    event["level"] = *gameLevelConfig;
    event["stars"] = stars;
    event["score"] = gameManager->Get<ScoreController>()->TotalScore();
    event["quit"] = !isLevelFinished;
    event.Send();
    StatisticsController::AttemptEndEvent.Raise(*statisticsController);
}

// ---- Lessons ----

void TutorialLevelController::StartUp() {
    GameLevelControllerBase::StartUp();
    EnableLevel();
}

void TutorialLevelController::Win() {
    LevelWonGameInvoke();
    AppManager::rewards->OweMoney(CurrencyType::Coin, gameLevelConfig->coinsForLevelQuantity);
    AppManager::rewards->OweMoney(CurrencyType::Gem, gameLevelConfig->gemsForLevelQuantity);
    gameManager->healPowerController->ForceHealAllCells();
}

}  // namespace Game
