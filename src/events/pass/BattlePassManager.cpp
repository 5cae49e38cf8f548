#include "events/pass/BattlePassManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "analytics/game/PVAnalyticsValueFilter.h"
#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "events/EventSystems.h"
#include "events/EventsManager.h"
#include "events/pass/EventExperienceManager.h"
#include "framework/tables/CsvReader.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/land/MistController.h"
#include "game/stage/GameStageController.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

class SkipEventStageProduct final : public InGameProduct {
public:
    SkipEventStageProduct(std::string eventId, int stage, int gems)
        : InGameProduct("EventStageSkip", {CurrencyType::Gem, gems}), eventId(std::move(eventId)), stage(stage) {}

    bool IsStillOffered() const override { return AppManager::battlePass->CanSkip(eventId, stage); }
    void Apply() override { AppManager::battlePass->SkipStage(eventId, stage); }
    std::string_view Action() const override { return "EventStageSkip"; }
    OAEventParameters GetDescription() const override { return {{"stage", stage}}; }

private:
    std::string eventId;
    int stage;
};

int Threshold(const BattlePassStageConfig& row) { return static_cast<int>(row.experience); }

}  // namespace

APP_MODULE(BattlePassManager, battlePass, eventExperience, purchaseManager)

std::optional<DropFormula> BattlePassStageConfig::Reward(bool premium) const {
    return DropFormula::TryCreate(RewardText(premium));
}

EntityType BattlePassStageConfig::Preview(bool premium) const {
    const std::optional<DropFormula> formula = Reward(premium);
    return formula ? formula->GetPreview() : EntityType();
}

// ---- The ladder ----

// A gift of it was taken, or noted as owed.
bool BattlePassManager::WasReached(EventId id, int stage) const {
    const BattlePassState::EventState& state = OfEvent(Saved().events, id);
    const int number = NumberOf(id, stage);
    return state.stageClaimedCommon.Contains(number) || state.stageClaimedPremium.Contains(number) ||
           std::ranges::count(state.owed, number, &BattlePassState::OwedGift::stage);
}

int BattlePassManager::GetStage(EventId id, int experience) const {
    int stage = GetMaxStage(id);
    while (stage > 0 && Threshold(Stages(id)[stage]) > experience) --stage;
    while (stage < GetMaxStage(id) && WasReached(id, stage + 1)) ++stage;
    return stage;
}

int BattlePassManager::GetCurrentStage(EventId id) const {
    return GetStage(id, AppManager::eventExperience->GetExperience(id));
}

BattlePassManager::StageExperience BattlePassManager::GetStageRelativeExperience(EventId id) const {
    if (!IsEventSupported(id)) return {};
    const int stage = GetCurrentStage(id), experience = AppManager::eventExperience->GetExperience(id);
    const int from = std::min(Threshold(Stages(id)[stage]), experience);
    return {experience - from, Threshold(Stages(id)[std::min(stage + 1, GetMaxStage(id))]) - from};
}

float BattlePassManager::GetStageNormalizedProgress(EventId id) const {
    const auto [gained, span] = GetStageRelativeExperience(id);
    return span < 1 ? 1 : static_cast<float>(gained) / span;
}

const BattlePassStageConfig* BattlePassManager::GetKeyReward(EventId id) const {
    const auto row = std::ranges::find(Stages(id), true, &BattlePassStageConfig::isKeyReward);
    return row == Stages(id).end() ? nullptr : &*row;
}

void BattlePassManager::OnExperienceChange(EventId id, int previousExp, int currentExp) {
    const int left = GetStage(id, previousExp);
    if (left == GetStage(id, currentExp)) return;
    StageChangeEvent.Raise(id);
    PVAnalyticsEvent(AEvent::eventStageComplete,
                     {{"id", id}, {"stage", left}, {"skip", GetStageWasSkipped(id, left)}, {"experience", previousExp}})
        .Send();
}

// ---- Gifts ----

RewardState BattlePassManager::GetRewardState(EventId id, int stage, bool premium) const {
    const BattlePassState::EventState& state = OfEvent(Saved().events, id);
    if ((premium ? state.stageClaimedPremium : state.stageClaimedCommon).Contains(NumberOf(id, stage)))
        return RewardState::Claimed;
    return GetCurrentStage(id) >= stage || WasReached(id, stage) ? RewardState::ReadyToClaim : RewardState::Locked;
}

bool BattlePassManager::HasReward(EventId id, int stage, bool premium) const {
    if (stage < 0 || stage >= std::ssize(Stages(id))) return false;
    return !Stages(id)[stage].RewardText(premium).empty();
}

// Whether the stage is reached, not claimed yet, and covered by the ticket where that is needed.
bool BattlePassManager::IsOpen(EventId id, int stage, bool premium) const {
    return IsEventSupported(id) && stage >= 0 && (!premium || IsEventPremium(id)) &&
           GetRewardState(id, stage, premium) == RewardState::ReadyToClaim;
}

bool BattlePassManager::CanClaim(EventId id, int stage, bool premium) const {
    return HasReward(id, stage, premium) && IsOpen(id, stage, premium);
}

std::optional<std::pair<int, bool>> BattlePassManager::FirstReadyGift(EventId id) const {
    for (int stage = 0; stage <= GetMaxStage(id); ++stage)
        for (const bool premium : {false, true})
            if (CanClaim(id, stage, premium)) return std::pair(stage, premium);
    return {};
}

bool BattlePassManager::TryClaimReward(EventId id, int stage, bool premium) {
    if (!IsOpen(id, stage, premium)) return false;
    const std::optional<DropFormula> reward = Stages(id)[stage].Reward(premium);
    const EntityTypeList gift = SolveRewards(reward ? reward->GenerateResult() : EntityTypeList());
    Claimed(id, premium).Add(NumberOf(id, stage));
    if (!reward) return false;
    GiveOut(id, gift, premium);
    RewardClaimEvent.Raise(id);
    return true;
}

OrderedSet<int>& BattlePassManager::Claimed(EventId id, bool premium) {
    BattlePassState::EventState& state = Change().events[id];
    return premium ? state.stageClaimedPremium : state.stageClaimedCommon;
}

void BattlePassManager::GiveOut(EventId id, const EntityTypeList& gift, bool premium) {
    DeliverThings(gift, OrbType::BattlePass);
    const OAEventParameters content{{"line", premium ? "premium" : "freemium"}};
    PVAnalyticsEvent(AEvent::eventReward, {{"id", id}, {"item", gift}, {"content", content}}).Send();
}

void BattlePassManager::ClaimAllRemainingRewards(EventId id) {
    if (!IsClaimableRewardExist(id)) return;
    for (int stage = 0; stage <= GetMaxStage(id); ++stage)
        for (const bool premium : {false, true}) TryClaimReward(id, stage, premium);
}

// Whether its event or its stage is gone, so that the player cannot take it by hand.
bool BattlePassManager::IsGone(EventId id, const BattlePassState::OwedGift& gift) const {
    return !AppManager::events->TryGetInfo(id) ||
           !std::ranges::count(OfEvent(Saved().events, id).stages.numbers, gift.stage);
}

void BattlePassManager::NoteOwedGifts(EventId id) {
    const LiveEvent* event = AppManager::events->TryGetInfo(id);
    if (!event || !(event->IsRunning() || event->IsIn(EventStateId::Finishing))) return;
    std::vector<BattlePassState::OwedGift> owed = OfEvent(Saved().events, id).owed;
    std::erase_if(owed, [&](const auto& gift) { return !IsGone(id, gift); });
    for (int stage = GetMaxStage(id); stage >= 0; --stage)
        for (const bool premium : {false, true})
            if (CanClaim(id, stage, premium))
                owed.push_back({NumberOf(id, stage), premium, Stages(id)[stage].RewardText(premium)});
    if (!owed.empty() || !OfEvent(Saved().events, id).owed.empty()) Change().events[id].owed = std::move(owed);
}

// Who lacks an event, switched off or gone from the tables, or a stage of it, gets what they have reached. A gift that
// the tables lack as well waits for them.
void BattlePassManager::GiveOwedGifts() {
    if (!IsPlayerIn(GameLevelType::Garden)) return;
    for (const auto [key, saved] : Saved().events) {
        const std::string id(key);
        if (std::ranges::none_of(saved.owed, [&](const auto& gift) { return IsGone(id, gift); })) continue;
        std::erase_if(Change().events[id].owed, [&](const BattlePassState::OwedGift& owed) {
            if (!IsGone(id, owed)) return false;
            if (Claimed(id, owed.premium).Contains(owed.stage)) return true;
            const EntityTypeList gift = SolveRewards(DropFormula::Create(owed.reward).GenerateResult());
            const auto isKnown = [](EntityType type) { return EntityFactory::Current().GetEntityDescription(type); };
            if (!std::ranges::all_of(gift, isKnown)) return false;
            Claimed(id, owed.premium).Add(owed.stage);
            GiveOut(id, gift, owed.premium);
            return true;
        });
    }
}

int BattlePassManager::GetRewardTier() const {
    if (!IsPlayerIn(GameLevelType::Garden)) return Saved().gardenTier;
    int tier = 0;
    for (const BattlePassTierConfig& row : tierConfigs)
        if (row.tier > tier && GameManager::current->mistController->IsMistRemoved(row.mist)) tier = row.tier;
    return tier;
}

EntityType BattlePassManager::SolveReward(EntityType type, int tier) {
    return TechEntities::BattlePassChests().Contains(type) ? EntityType(fmt::format("{}_{}", type, tier)) : type;
}

EntityTypeList BattlePassManager::SolveRewards(EntityTypeList types) const {
    const int tier = GetRewardTier();
    for (EntityType& type : types) type = SolveReward(type, tier);
    return types;
}

// ---- The ticket, and skipping ----

OrderedMap<int, EntityType> BattlePassManager::GetPremiumShowcaseEntities(EventId id) const {
    OrderedMap<int, EntityType> showcase;
    for (const BattlePassStageConfig& row : Stages(id))
        if (row.premiumShowInDialog) showcase[row.stage] = row.Preview(true);
    return showcase;
}

// The store may deliver a ticket only after the festival has finished, when no dialog is left in which to take its
// gifts.
void BattlePassManager::ApplyPremium(EventId id) {
    Change().events[id].isPremium = true;
    PremiumBoughtEvent.Raise(id);
    const LiveEvent* event = AppManager::events->TryGetInfo(id);
    if (event && event->HasFinished()) ClaimAllRemainingRewards(id);
}

int BattlePassManager::GetSkippingStageCost(EventId id) const {
    const LiveEvent* event = AppManager::events->TryGetInfo(id);
    if (!event || !IsEventSupported(id)) throw std::invalid_argument("eventId");
    const int skips = event->IsIn(EventStateId::Finishing) ? 0 : OfEvent(Saved().events, id).skippedStages.Count();
    const Decimal cost = Stages(id)[std::min(skips, GetMaxStage(id))].skippingCost;
    return static_cast<int>((cost * AppManager::features->GemMultiplier()).Truncate());
}

bool BattlePassManager::GetStageWasSkipped(EventId id, int stage) const {
    return OfEvent(Saved().events, id).skippedStages.Contains(NumberOf(id, stage));
}

void BattlePassManager::TrySkipStage(EventId id, int stage) {
    AppManager::purchaseManager->BuyProduct(
        std::make_shared<SkipEventStageProduct>(id, stage, GetSkippingStageCost(id)));
}

void BattlePassManager::SkipStage(EventId id, int stage) {
    if (!CanSkip(id, stage)) return;
    Change().events[id].skippedStages.Add(NumberOf(id, stage));
    AppManager::eventExperience->SetExperience(id, Stages(id)[stage + 1].experience);
}

void BattlePassManager::EraseEventProgress(EventId id) {
    Change().events[id] = {};
    AppManager::eventExperience->SetExperience(id, 0);
}

// ---- The module ----

// A later row replaces that of the same event and stage.
void BattlePassManager::AddStages(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<BattlePassStageConfig>(csv, asset)) {
        std::vector<BattlePassStageConfig>& rows = stageConfigs[row.eventId];
        const auto place = std::ranges::lower_bound(rows, row.stage, {}, &BattlePassStageConfig::stage);
        if (place != rows.end() && place->stage == row.stage) *place = row;
        else rows.insert(place, row);
    }
}

void BattlePassManager::AddTiers(std::string_view csv, std::string_view asset) {
    tierConfigs = CsvReader::Read<BattlePassTierConfig>(csv, asset);
}

void BattlePassManager::Prepare() {
    ModuleWithState::Prepare();
    // The store may deliver a ticket before this module has started.
    PurchaseManager& purchases = *AppManager::purchaseManager;
    untilDestroyed += purchases.BattlePassPremiumEvent.Subscribe([this](EventId id) { ApplyPremium(id); });
    untilDestroyed += purchases.MustWaitEvent.Subscribe([](const IProduct& product) {
        const auto* sold = dynamic_cast<const MarketProduct*>(&product);
        return sold && !sold->battlePassPremium.empty() && !AppManager::events->TryGetInfo(sold->battlePassPremium);
    });
}

Routine BattlePassManager::Init() {
    FindPremiumProducts();
    FollowTables();
    for (const auto& event : AppManager::events->GetEventInfos())
        if (IsEventSupported(event->GetId())) RegisterSystems(event->GetId());
    untilDestroyed += AppManager::eventExperience->ExperienceChangeEvent.Subscribe(
        [this](EventId id, int previous, int current) { OnExperienceChange(id, previous, current); });
    for (auto* change : {&StageChangeEvent, &RewardClaimEvent, &PremiumBoughtEvent})
        untilDestroyed += change->Subscribe([this](EventId id) { NoteOwedGifts(id); });
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](auto&) { GiveOwedGifts(); });
    untilDestroyed += GameStageController::WorldExitEvent.Subscribe([this](auto&) {
        if (const int tier = GetRewardTier(); tier != Saved().gardenTier) Change().gardenTier = tier;
    });
    return BaseAppModule::Init();
}

void BattlePassManager::FollowTables() {
    for (const auto [id, rows] : stageConfigs) {
        std::vector<std::string> gifts;
        for (const BattlePassStageConfig& row : rows) gifts.push_back(row.freeReward + " " + row.premiumReward);
        KnownRows stages = OfEvent(Saved().events, id).stages;
        if (stages.Follow(gifts)) Change().events[id].stages = std::move(stages);
    }
}

void BattlePassManager::FindPremiumProducts() {
    for (const MarketProduct* product : AppManager::purchaseManager->GetAllProducts()) {
        const std::string& id = product->battlePassPremium;
        if (id.empty()) continue;
        if (premiumProducts.Contains(id)) LogError("The event {} has two premium products", id);
        else premiumProducts[id] = product->Id();
    }
}

// A festival without a ticket goes on with its free gifts, and does not keep the game from starting.
void BattlePassManager::RegisterSystems(EventId id) {
    using namespace EventStateId;
    if (!premiumProducts.Contains(id)) LogError("Not all products for battle pass premium are set");
    StateMachine& machine = AppManager::events->GetInfo(id).machine;
    untilDestroyed += machine.StateEnterEvent.Subscribe([this, id](int) { NoteOwedGifts(id); });
    machine.OnEntryFrom(Finishing, {Finished}, [this, id] { ClaimAllRemainingRewards(id); });
    machine.OnEntryFrom(Active, {Finishing}, [this, id] {
        const OAEventParameters content{{"stage", GetCurrentStage(id)},
                                        {"experience", AppManager::eventExperience->GetExperience(id)}};
        PVAnalyticsEvent(AEvent::eventFinish, {{"id", id}, {"content", content}}).Send();
    });
}

}  // namespace App
