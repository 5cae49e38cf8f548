#pragma once

#include "app/assets/AssetType.h"
#include "events/EventConfigManager.h"
#include "events/KnownRows.h"
#include "framework/persistence/ModuleWithState.h"
#include "game/data/formulas/DropFormula.h"

namespace App {

// A row of "BattlePassStagesCSV". The stages of an event count from 0, without gaps.
struct BattlePassStageConfig {
    const std::string& RewardText(bool premium) const { return premium ? premiumReward : freeReward; }
    std::optional<Game::DropFormula> Reward(bool premium) const;
    Game::EntityType Preview(bool premium) const;  // none for an empty line

    std::string eventId;
    int stage = 0;
    float experience = 0;  // the total at which it is reached
    std::string freeReward, premiumReward;
    int skippingCost = 0;  // gems for the first, second, third skip of the event, whichever stage is skipped
    bool isKeyReward = false, premiumShowInDialog = false;

    FIELDS(BattlePassStageConfig, eventId, stage, experience, freeReward, premiumReward, skippingCost, isKeyReward,
           premiumShowInDialog)
};

// A row of "BattlePassTiersCSV": chests are of this tier once the mist has lifted.
struct BattlePassTierConfig {
    int tier = 0;
    std::string mist;

    FIELDS(BattlePassTierConfig, tier, mist)
};

// Stages bear the numbers of KnownRows.
struct BattlePassState {
    struct OwedGift {
        int stage = 0;
        bool premium = false;
        std::string reward;

        FIELDS(OwedGift, stage, premium, reward)
    };
    struct EventState {
        OrderedSet<int> stageClaimedCommon, stageClaimedPremium;
        bool isPremium = false;
        OrderedSet<int> skippedStages;
        std::vector<OwedGift> owed;  // reached and not taken, in case the tables lose them
        KnownRows stages;

        FIELDS(EventState, stageClaimedCommon, stageClaimedPremium, isPremium, skippedStages, UnlessDefault(owed),
               UnlessDefault(stages))
    };
    OrderedMap<std::string, EventState> events;
    int gardenTier = 0;  // as the garden was left, for rewards that are given elsewhere

    FIELDS(BattlePassState, events, gardenTier)
};

ENUM(RewardState, Locked, ReadyToClaim, Claimed)

// The festival: a ladder of stages that the event's experience climbs. Each has a gift for everybody and a premium one
// for those with a ticket. Whatever was reached and not taken is paid when the event finishes.
class BattlePassManager : public Orvalib::ModuleWithState<BattlePassState>, public Orvalib::TablesUser {
public:
    using EventId = const std::string&;

    BattlePassManager() : ModuleWithState("BattlePass") {
        UseTables(AssetType::BattlePassStagesCSV, &BattlePassManager::AddStages);
        UseTables(AssetType::BattlePassTiersCSV, &BattlePassManager::AddTiers);
    }

    // ---- The ladder ----

    bool IsEventSupported(EventId id) const { return stageConfigs.Contains(id); }
    const std::vector<BattlePassStageConfig>& Stages(EventId id) const { return OfEvent(stageConfigs, id); }
    int GetMaxStage(EventId id) const { return std::max<int>(std::ssize(Stages(id)) - 1, 0); }
    // The last that these points reach, or a later one if all up to that were reached while they cost less.
    int GetStage(EventId id, int experience) const;
    int GetCurrentStage(EventId id) const;
    struct StageExperience {
        int gained = 0, span = 0;  // the span of the last stage is 0
    };
    StageExperience GetStageRelativeExperience(EventId id) const;
    float GetStageNormalizedProgress(EventId id) const;
    const BattlePassStageConfig* GetKeyReward(EventId id) const;

    Event<EventId> StageChangeEvent;

    // ---- Gifts ----

    // A premium gift is ReadyToClaim once it is reached, with or without the ticket; claiming it asks for the ticket.
    RewardState GetRewardState(EventId id, int stage, bool premium) const;
    bool HasReward(EventId id, int stage, bool premium) const;
    bool CanClaim(EventId id, int stage, bool premium) const;
    // The first in line that can be taken: its stage, and whether it is the premium one.
    std::optional<std::pair<int, bool>> FirstReadyGift(EventId id) const;
    bool IsClaimableRewardExist(EventId id) const { return FirstReadyGift(id).has_value(); }
    // False when there is nothing to claim. An open stage without a gift is then marked as claimed all the same.
    bool TryClaimReward(EventId id, int stage, bool premium);
    void ClaimAllRemainingRewards(EventId id);

    // The tier of reward chests, which grows with the garden: EventChest becomes EventChest_2.
    int GetRewardTier() const;
    static Game::EntityType SolveReward(Game::EntityType type, int tier);
    Game::EntityTypeList SolveRewards(Game::EntityTypeList types) const;

    Event<EventId> RewardClaimEvent;

    // ---- The ticket, and skipping ----

    bool IsEventPremium(EventId id) const { return OfEvent(Saved().events, id).isPremium; }
    const std::string& GetPremiumProductId(EventId id) const { return OfEvent(premiumProducts, id); }
    OrderedMap<int, Game::EntityType> GetPremiumShowcaseEntities(EventId id) const;  // by stage
    void ApplyPremium(EventId id);

    int GetSkippingStageCost(EventId id) const;  // throws std::invalid_argument for an event without a ladder
    bool CanSkip(EventId id, int stage) const { return stage >= GetCurrentStage(id) && stage < GetMaxStage(id); }
    bool GetStageWasSkipped(EventId id, int stage) const;
    void TrySkipStage(EventId id, int stage);  // for gems
    void SkipStage(EventId id, int stage);

    Event<EventId> PremiumBoughtEvent;

    // For the cheats.
    void EraseEventProgress(EventId id);

    void Prepare() override;
    Routine Init() override;

private:
    void AddStages(std::string_view csv, std::string_view asset);
    void AddTiers(std::string_view csv, std::string_view asset);
    bool WasReached(EventId id, int stage) const;
    bool IsOpen(EventId id, int stage, bool premium) const;
    OrderedSet<int>& Claimed(EventId id, bool premium);
    int NumberOf(EventId id, int stage) const { return OfEvent(Saved().events, id).stages.NumberOf(stage); }
    void FollowTables();
    void GiveOut(EventId id, const Game::EntityTypeList& gift, bool premium);
    bool IsGone(EventId id, const BattlePassState::OwedGift& gift) const;
    void NoteOwedGifts(EventId id);
    void GiveOwedGifts();
    void FindPremiumProducts();
    void RegisterSystems(EventId id);
    void OnExperienceChange(EventId id, int previousExp, int currentExp);

    OrderedMap<std::string, std::vector<BattlePassStageConfig>> stageConfigs;
    std::vector<BattlePassTierConfig> tierConfigs;
    OrderedMap<std::string, std::string> premiumProducts;
};

}  // namespace App
