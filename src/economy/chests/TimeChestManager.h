#pragma once

#include "app/ILevelStartBreaker.h"
#include "app/assets/AssetType.h"
#include "economy/chests/TimeChestDeposit.h"
#include "framework/persistence/ModuleWithState.h"
#include "game/data/TechEntities.h"

namespace App {

class IProduct;

// From content/tables/settings.yaml.
struct TimeChestsConfig {
    std::string tierProgression;  // quests done for tier 1, 2 and so on, between commas
    float minutePrice = 1;        // gems
    int maxChests = 3;
    std::string tutorialUnlockTime;  // milliseconds for each chest level, between commas

    FIELDS(TimeChestsConfig, tierProgression, minutePrice, maxChests, tutorialUnlockTime)
};

struct TimeChestDialogSettings {
    bool focusOnSlot = false;  // the first card wears the tutorial's arrow
};

// All places are taken, and the player is asked whether the level shall start all the same.
struct TimeChestAlert {
    std::function<void(bool)> callback;
    std::shared_ptr<IProduct> reward;  // the level's guaranteed one; there may be none
};

// The chests that won levels give. The player holds a few, starts the clock of one, and opens it when its time has
// passed, also while the game was closed, or was bought. The more quests are done, the higher the tier of new chests.
class TimeChestManager : public Orvalib::ModuleWithState<SavedChests>,
                         public Orvalib::TablesUser,
                         public ILevelStartBreaker {
public:
    TimeChestManager() : ModuleWithState("TimeChestManager") {
        UseTables(AssetType::TimeChestsValuesCSV, &TimeChestManager::AddTable);
    }

    static constexpr std::string_view TIME_CHEST_TYPE = "TimeChest", AlertNeverShowKey = "TimeChestAlertNeverShow";

    static Game::EntityType GetTimeChestType(int tier, int level);
    static bool IsTimeChest(Game::EntityType type) { return Game::TechEntities::IsTimeChest(type); }

    // ---- Places ----

    int MaxDeposits() const { return config.maxChests; }
    int DepositsCount() const { return static_cast<int>(deposits.size()); }
    bool NewDepositsAvailable() const { return DepositsCount() < MaxDeposits(); }
    SharedDeposit TryGetDeposit(int index) const;

    // A locked chest that the player does not hold yet. Throws std::invalid_argument for a negative number.
    SharedDeposit CreateDeposit(int tier, int level, bool checkTutorial) const;
    void AddDeposit(SharedDeposit deposit);
    void RemoveDeposit(SharedDeposit deposit);
    bool GetChestLevelAchieved(int level) const;

    // ---- Unlocking ----

    std::int64_t GetUnlockTime(const TimeChestDeposit& deposit) const;
    // The price of skipping this much time. The last minute is free.
    Price GetTimePrice(std::int64_t milliseconds) const;
    // Starts the chest's clock or, with `force`, buys the time that is left.
    void UnlockDeposit(const SharedDeposit& deposit, bool force);
    // In the garden the chest appears in an orb; elsewhere it waits for the next visit there.
    void OpenDeposit(TimeChestDeposit& deposit);
    // Saves the deposit in this frame; its change event is raised in the next update.
    void MarkDirty(TimeChestDeposit& deposit) { dirty = deposit.dirty = true; }

    Event<const TimeChestDeposit&> DepositUpdateEvent;
    Event<> DepositsCompositionChangeEvent;  // one has come or gone
    Event<bool> DepositOpenedEvent;          // true in the garden, where it is to be seen at once

    // ---- Tiers ----

    int CurrentTier() const { return currentTier; }
    int MaxTier() const;
    bool IsMaxTier() const { return currentTier == MaxTier(); }
    int CommonTierProgress() const;  // quests done
    int GetTierRequirement(int tier) const;
    int NextTierRequirement() const { return GetTierRequirement(currentTier + 1); }
    float CurrentTierProgress() const;  // 1 at the highest tier

    // ---- Dialogs ----

    void ShowStorage() { ShowStorageEvent.Raise(); }
    const TimeChestDialogSettings& DialogSettings() const { return dialogSettings; }
    void SetDialogSettings(TimeChestDialogSettings value);
    void TryStartLevel(const Game::GameLevelConfig& level, std::function<void(bool)> callback) override;
    void StopShowingAlert();

    Event<> ShowStorageEvent, DialogSettingsEvent;
    Event<> DialogHiddenEvent;  // the storage has closed
    Event<const TimeChestAlert&> AlertEvent;

    Routine Init() override;

private:
    void AddTable(std::string_view csv, std::string_view asset);
    Routine UpdateEachFrame();
    void UpdateDeposits();
    void Gather(SavedChests& saved) override;

    TimeChestsConfig config;
    std::vector<int> tierProgression;
    std::vector<std::int64_t> tutorialUnlockTime;
    std::vector<std::vector<std::int64_t>> unlockTimeConfig;  // by tier, then by chest level
    std::vector<SharedDeposit> deposits;                      // in the order of their places
    std::vector<SharedDeposit> unknownDeposits;               // of a tier that only other content has
    int currentTier = 0;
    TimeChestDialogSettings dialogSettings;
};

}  // namespace App
