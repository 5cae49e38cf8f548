#pragma once

#include "app/IFirstLaunchObserver.h"
#include "framework/persistence/ModuleWithState.h"
#include "game/player/Profile.h"

namespace Game {
struct GameLevelConfig;
}

namespace App {

class Reward;
struct Price;

// Keeps the player's profile: it is there once the modules are prepared, and is saved at the end of every frame in
// which it changed.
class ProfileManager : public Orvalib::ModuleWithState<Profile>, public IFirstLaunchObserver {
public:
    ProfileManager() : ModuleWithState("profile") {}

    const Profile& State() const { return Saved(); }
    void Save() { Change(); }
    Event<> ResetEvent;  // the profile is a new one: whoever fills a part of it does so again
    void Reset();        // to the profile of a new player

    // ---- Who plays, and since when ----

    const std::optional<std::string>& UserId() const { return Saved().userId; }
    void SetUserId(const std::string& userId);
    Event<const std::string&> UserIdUpdateEvent;

    int SessionNumber() const { return Saved().sessionNumber; }
    // On how many days the player has begun a session.
    int GameDay() const { return Saved().gameDay; }
    void SetGameDay(int newDay) { Change().gameDay = newDay; }

    bool FirstLaunch() const { return Saved().isNew; }
    void SetFirstLaunch(bool value) { Change().isNew = value; }
    UnixMoment GetFirstLaunchTimestamp();
    bool IsFirstLaunchOnCurrentVersion() const { return Saved().isFirstLaunchOnCurrentVersion; }
    void SetIsFirstLaunchOnCurrentVersion(bool value) { Change().isFirstLaunchOnCurrentVersion = value; }

    void AcceptGDPR(std::int64_t changeTimestamp);
    bool GdprAccepted() const { return Saved().gdprAccepted; }
    void SetGdprAccepted(bool value) { Change().gdprAccepted = value; }
    UnixMoment GdprAcceptedTimestamp() const { return Saved().gdprAcceptedTimestamp; }
    std::int64_t GdprUpdatedTimestamp() const { return Saved().gdprUpdatedTimestamp; }

    const AppRaterState& AppRater() const { return Saved().appRater; }
    void SetAppRater(const AppRaterState& state) { Change().appRater = state; }
    bool SawControlsSetting() const { return Saved().sawControlsSettings; }
    void SetSawControlsSetting(bool value) { Change().sawControlsSettings = value; }
    bool NewAprilBalance() const { return Saved().newAprilBalance; }
    void SetNewAprilBalance(bool value) { Change().newAprilBalance = value; }

    // ---- Progress ----

    int LevelsProgress() const { return Saved().levelsProgress; }
    void SetLevelsProgress(int value);
    Event<int> LevelsProgressChangeEvent;  // by how much

    int Score() const { return Saved().score; }
    void UpdateScore(int score) { Change().score = score; }
    int QuestsDone() const { return Saved().questsDone; }
    void SetQuestsDone(int value) {
        if (Saved().questsDone != value) Change().questsDone = value;
    }

    // The wallet's saved state. Every change in it saves the profile.
    CurrencyStorages& CurrenciesState() { return state.storages; }
    UnixMoment NextEnergyUpdateTimestamp() const { return Saved().nextEnergyUpdateTimestamp; }
    void SetNextEnergyUpdateTimestamp(UnixMoment value) { Change().nextEnergyUpdateTimestamp = value; }

    // ---- Levels. One gets its record with its first attempt or Update; until then no win is counted. ----

    using LevelId = std::string_view;
    void UpdateLevelScore(LevelId levelId, int score);
    void UpdateLevelStars(LevelId levelId, LevelStars value);
    void UpdateLevelIsInProgress(LevelId levelId, bool value) { Change().levelsMetaData[levelId].isInProgress = value; }
    void IncreaseLevelAttempt(LevelId levelId) { ++Change().levelsMetaData[levelId].levelPlayedCount; }
    // Counts a win. The first three wins of a time level are its three races.
    void IncreaseWinsCount(const Game::GameLevelConfig& levelConfig);

    Price PriceOf(const Game::GameLevelConfig& level) const;  // of the next attempt
    int GetLevelAttempts(LevelId levelId) const { return Level(levelId).levelPlayedCount; }
    int GetLevelWinsCount(LevelId levelId) const { return Level(levelId).winsCount; }
    int GetLevelScore(LevelId levelId) const { return Level(levelId).score; }
    int GetLevelHighscore(LevelId levelId);
    bool GetLevelIsNewHighscore(LevelId levelId) const { return Level(levelId).newHighscore; }
    bool GetLevelIsInProgress(LevelId levelId) const { return Level(levelId).isInProgress; }
    // The first that the content knows. One that it lacks stays in progress, and waits for content that has it.
    std::optional<std::string> TryGetLevelInProgress() const;
    // A record without stars is from before there were any, and counts as having all.
    LevelStars GetLevelStars(LevelId levelId) const { return StarsOf(levelId).stars; }
    LevelStars GetLevelHighscoreStars(LevelId levelId) const { return StarsOf(levelId).highscoreStars; }
    LevelStars GetLevelHighscoreStarsForAppRater(LevelId levelId) const;
    bool IsEventLocationWasVisited(std::string_view eventId) const;

    int GetLevelStageWinsCount(LevelId levelId) const { return Level(levelId).stageWinsCount; }
    bool IsTimeLevelStagesCompleted(LevelId levelId) const;
    // Whether the next run is one of a time level's races, which have rewards of their own.
    bool IsRace(const Game::GameLevelConfig& levelConfig) const;
    // The time limit and the reward of the next race. Both throw std::invalid_argument when no race is left.
    float GetTimeLevelTimer(LevelId levelId) const;
    std::optional<Reward> GetTimeLevelReward(LevelId levelId) const;
    void ToggleFreeTimeOnLevel(const Game::GameLevelConfig& levelConfig);
    bool WasFreeTimeTaken(const Game::GameLevelConfig& levelConfig) const;
    bool IsFirstTimeLevel(const Game::GameLevelConfig& levelConfig) const;

    // ---- Rewards that wait to be placed in the garden ----

    enum class RewardSource { Level, LevelExtra, LocationEvent };
    using Entities = Game::EntitiesListDescription;
    const Entities& GetRewardsListBySource(RewardSource source) const { return Saved().*ListOf(source); }
    Game::EntityTypeList GetRewards(RewardSource source) const { return GetRewardsListBySource(source).ToPlainList(); }
    bool HasExtraRewards() const { return Saved().extraLevelRewards.FullCount() > 0; }
    bool HasLocationEventRewards() const { return Saved().locationEventRewards.FullCount() > 0; }

    void AddRewardEntity(Game::EntityType type, int count, RewardSource source) { Rewards(source).Add(type, count); }
    void AddRewardEntities(const Entities& list, RewardSource source) { Rewards(source).Add(list); }
    void AddRewardEntities(const Game::EntityTypeList& list, RewardSource source) { Rewards(source).AddRange(list); }
    void RemoveRewardEntities(const Entities& list, RewardSource source) { Rewards(source).Remove(list); }
    void ClearRewards(RewardSource source) { Rewards(source).Clear(); }

    // ---- The market ----

    std::optional<Decimal> TryGetProductRaisedPrice(std::string_view productId) const;
    void SetProductRaisedPrice(std::string_view id, Decimal price) {
        Change().productRaisedPrices.priceMap[id] = price;
    }
    void RemoveProductRaisedPrice(std::string_view id) { Change().productRaisedPrices.priceMap.Remove(id); }

    bool IsMarketProductOpen(std::string_view id) const { return Saved().openedMarketProducts.Contains(id); }
    void SetMarketProductIsOpen(std::string_view id) { Change().openedMarketProducts.Add(id); }
    // The products whose "new" mark the player has seen.
    const OrderedSet<std::string>& GetCheckedProducts() const { return Saved().checkedProductIds; }
    bool IsProductChecked(std::string_view id) const { return Saved().checkedProductIds.Contains(id); }
    void AddProductToChecked(std::string_view id) { Change().checkedProductIds.Add(id); }

    const std::vector<UserPurchaseCheque>& GetPurchaseCheques() const { return Saved().purchaseCheques; }
    void AddPurchaseCheque(const UserPurchaseCheque& cheque) { Change().purchaseCheques.push_back(cheque); }
    void DeleteOldCheques(int days);

    void Prepare() override;
    Routine Init() override;
    void OnFirstLaunch() override;

private:
    static Entities Profile::* ListOf(RewardSource source);
    Entities& Rewards(RewardSource source) { return Change().*ListOf(source); }
    const LevelMetaData& Level(LevelId levelId) const;
    LevelStarsInfo StarsOf(LevelId levelId) const;
    const Game::GameLevelConfig* PlayedLevel(LevelId levelId) const;
    bool IsStillTimeLevel(const Game::GameLevelConfig& levelConfig) const;

    void OnNextSession();
};

}  // namespace App
