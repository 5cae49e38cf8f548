#include "game/player/ProfileManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/persistence/SavedNumbers.h"
#include "framework/server/BackendServer.h"
#include "framework/server/Summary.h"
#include "game/designs/LevelFactory.h"

using namespace Orvalib;
using Game::GameLevelConfig;

namespace App {
namespace {

// Every pending reward becomes a thing of its own when the garden opens.
constexpr int mostPendingRewards = 1000;
constexpr int largestExpander = 1'000'000;

// Those that have narrower ranges than other numbers, or are no plain fields.
void BoundNumbers(Profile& profile, const PKey& slot) {
    SavedNumbers numbers(slot);
    for (auto* rewards : {&profile.levelRewards, &profile.extraLevelRewards, &profile.locationEventRewards})
        for (auto [type, count] : *rewards) numbers.Bound(count, "a count of rewards", 0, mostPendingRewards);
    for (const auto [currency, entry] : profile.storages) {
        CurrencyStorage& storage = entry->SimpleRead();
        numbers.Bound(storage.amount, "an amount", -SavedNumbers::largestCount, SavedNumbers::largestCount);
        numbers.Bound(storage.baseSize, "baseSize", 0, SavedNumbers::largestCount);
        for (auto [id, added] : storage.expanders) numbers.Bound(added, "an expander", 0, largestExpander);
    }
}

// An earlier version kept the points of won races as the record of the level that follows them.
void DropPointsOfRaces(Profile& profile) {
    for (auto [id, level] : profile.levelsMetaData)
        if (level.stageWinsCount > 0 && level.winsCount == 0 && !level.isInProgress) level.score = level.highscore = 0;
}

}  // namespace

COMPONENT(ProfileManager)
APP_MODULE(ProfileManager, profile, configManager, summaryManager)

void ProfileManager::Prepare() {
    ModuleWithState::Prepare();
    BoundNumbers(state, persistenceKey);
    DropPointsOfRaces(state);
    untilDestroyed += state.storages.ChangeEvent.Subscribe([this] { Save(); });
    untilDestroyed +=
        AppManager::connection->AuthEvent.Subscribe([this](const std::string& userId) { SetUserId(userId); });
}

Routine ProfileManager::Init() {
    OnNextSession();
    return BaseAppModule::Init();
}

// A game day begins some minutes after the player's midnight. A week away still counts as one new day.
void ProfileManager::OnNextSession() {
    const std::int64_t offset = AppManager::configManager->appConfig.gameDayStartOffsetMinutes * TimeTools::MINUTE;
    const auto dayOf = [offset](UnixMoment time) {
        return (TimeTools::GetUnixMilliseconds(TimeTools::ToLocalDateTime(time)) - offset) / TimeTools::DAY;
    };
    if (dayOf(TimeTools::Now()) != dayOf(Saved().lastLaunchTimestamp)) ++Change().gameDay;
    ++Change().sessionNumber;
    Change().lastLaunchTimestamp = TimeTools::Now();
}

// In place, so that whoever follows the storages still does.
void ProfileManager::Reset() {
    PersistenceManager::Clear(persistenceKey);
    state = Profile();
    ResetEvent.Raise();
}

void ProfileManager::SetUserId(const std::string& userId) {
    Change().userId = userId;
    UserIdUpdateEvent.Raise(userId);
}

void ProfileManager::OnFirstLaunch() { Change().firstLaunchTimestamp = TimeTools::Now(); }

UnixMoment ProfileManager::GetFirstLaunchTimestamp() {
    if (!Saved().firstLaunchTimestamp.IsSet()) Change().firstLaunchTimestamp = Saved().gdprAcceptedTimestamp;
    return Saved().firstLaunchTimestamp;
}

void ProfileManager::AcceptGDPR(std::int64_t changeTimestamp) {
    SetGdprAccepted(true);
    Change().gdprAcceptedTimestamp = TimeTools::Now();
    Change().gdprUpdatedTimestamp = changeTimestamp;
}

void ProfileManager::SetLevelsProgress(int value) {
    LevelsProgressChangeEvent.Raise(value - std::exchange(Change().levelsProgress, value));
}

const LevelMetaData& ProfileManager::Level(LevelId levelId) const {
    static const LevelMetaData neverPlayed;
    const LevelMetaData* level = Saved().levelsMetaData.Find(levelId);
    return level ? *level : neverPlayed;
}

// A record stays new when the same score is reported again, as after an award of no points.
void ProfileManager::UpdateLevelScore(LevelId levelId, int score) {
    LevelMetaData& level = Change().levelsMetaData[levelId];
    level.newHighscore = level.highscore < score || (level.newHighscore && level.score == score);
    level.score = score;
    level.highscore = std::max(level.highscore, score);
}

void ProfileManager::UpdateLevelStars(LevelId levelId, LevelStars value) {
    std::optional<LevelStarsInfo>& stars = Change().levelsMetaData[levelId].stars;
    stars = LevelStarsInfo{value, stars ? std::max(value, stars->highscoreStars) : value};
}

void ProfileManager::IncreaseWinsCount(const GameLevelConfig& levelConfig) {
    if (!Saved().levelsMetaData.Contains(levelConfig.id)) return;
    LevelMetaData& level = Change().levelsMetaData[levelConfig.id];
    if (IsRace(levelConfig)) {
        ++level.stageWinsCount;
        level.score = level.highscore = 0;  // they are no record of the level that follows the races
    } else {
        ++level.winsCount;
    }
}

int ProfileManager::GetLevelHighscore(LevelId levelId) {
    const LevelMetaData& level = Level(levelId);
    if (level.score > level.highscore) Change().levelsMetaData[levelId].highscore = level.score;
    return level.highscore;
}

Price ProfileManager::PriceOf(const GameLevelConfig& level) const {
    return level.GetPrice(GetLevelAttempts(level.id), GetLevelWinsCount(level.id));
}

std::optional<std::string> ProfileManager::TryGetLevelInProgress() const {
    for (const auto [levelId, level] : Saved().levelsMetaData)
        if (level.isInProgress && ResourcesProvider::LevelFactory->TryGetStage(levelId)) return levelId;
    return {};
}

LevelStarsInfo ProfileManager::StarsOf(LevelId levelId) const {
    return Level(levelId).stars.value_or(LevelStarsInfo{LevelStars::All, LevelStars::All});
}

LevelStars ProfileManager::GetLevelHighscoreStarsForAppRater(LevelId levelId) const {
    return Level(levelId).stars.value_or(LevelStarsInfo()).highscoreStars;
}

bool ProfileManager::IsEventLocationWasVisited(std::string_view eventId) const {
    const Game::EventLocationConfig* location = ResourcesProvider::LevelFactory->TryGetConfigByEventId(eventId);
    return location && Saved().levelsMetaData.Contains(location->id);
}

bool ProfileManager::IsStillTimeLevel(const GameLevelConfig& levelConfig) const {
    return levelConfig.IsStillTimeLevel(GetLevelStageWinsCount(levelConfig.id));
}

bool ProfileManager::IsTimeLevelStagesCompleted(LevelId levelId) const {
    return GetLevelStageWinsCount(levelId) >= GameLevelConfig::MAX_TIME_LEVEL_COMPLETIONS;
}

bool ProfileManager::IsRace(const GameLevelConfig& levelConfig) const {
    return levelConfig.IsTimeLevel() && !IsTimeLevelStagesCompleted(levelConfig.id);
}

const GameLevelConfig* ProfileManager::PlayedLevel(LevelId levelId) const {
    return Saved().levelsMetaData.Contains(levelId) ? ResourcesProvider::LevelFactory->TryGetLevel(levelId) : nullptr;
}

float ProfileManager::GetTimeLevelTimer(LevelId levelId) const {
    const GameLevelConfig* level = PlayedLevel(levelId);
    if (!level) return 0;
    const std::size_t race = GetLevelStageWinsCount(levelId);
    if (race >= level->timeLevelConfig.timers.size())
        throw std::invalid_argument("Stage wins count greater then timers count");
    return level->timeLevelConfig.timers[race];
}

std::optional<Reward> ProfileManager::GetTimeLevelReward(LevelId levelId) const {
    const GameLevelConfig* level = PlayedLevel(levelId);
    if (!level) return {};
    const std::size_t race = GetLevelStageWinsCount(levelId);
    const auto& rewards = level->timeLevelConfig.challengeRewards;
    if (race >= rewards.size()) throw std::invalid_argument("Stage wins count greater then rewards count");
    return rewards[race].GetOnlyReward("StageReward");
}

void ProfileManager::ToggleFreeTimeOnLevel(const GameLevelConfig& levelConfig) {
    if (Saved().levelsMetaData.Contains(levelConfig.id) && IsStillTimeLevel(levelConfig))
        Change().levelsMetaData[levelConfig.id].wasFreeTimeTaken = true;
}

bool ProfileManager::WasFreeTimeTaken(const GameLevelConfig& levelConfig) const {
    return Level(levelConfig.id).wasFreeTimeTaken;
}

bool ProfileManager::IsFirstTimeLevel(const GameLevelConfig& levelConfig) const {
    for (const GameLevelConfig* level : ResourcesProvider::LevelFactory->GetLevels())
        if (IsStillTimeLevel(*level)) return level->id == levelConfig.id;
    return false;
}

ProfileManager::Entities Profile::* ProfileManager::ListOf(RewardSource source) {
    switch (source) {
    case RewardSource::LevelExtra: return &Profile::extraLevelRewards;
    case RewardSource::LocationEvent: return &Profile::locationEventRewards;
    default: return &Profile::levelRewards;
    }
}

std::optional<Decimal> ProfileManager::TryGetProductRaisedPrice(std::string_view productId) const {
    const Decimal* price = Saved().productRaisedPrices.priceMap.Find(productId);
    return price ? std::optional(*price) : std::nullopt;
}

void ProfileManager::DeleteOldCheques(int days) {
    std::erase_if(Change().purchaseCheques, [days](const UserPurchaseCheque& cheque) {
        return (TimeTools::Now() - cheque.purchaseTime) / TimeTools::DAY > days;
    });
}

}  // namespace App
