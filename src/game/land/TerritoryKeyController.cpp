#include "game/land/TerritoryKeyController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/config/Features.h"
#include "app/config/FeaturesManager.h"
#include "framework/utils/TimeTools.h"
#include "game/data/Product.h"
#include "game/data/StageUtils.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoriesController.h"

namespace Game {
namespace {

class TerritoryKeyRestoreProduct final : public App::InGameProduct {
public:
    explicit TerritoryKeyRestoreProduct(const TerritoryKey& key)
        : InGameProduct("TerritoryKeyRestore", TerritoryKeyController::RevivePrice(key)),
          entity(key.entity),
          territory(key.territory) {}

    bool IsStillOffered() const override {
        const TerritoryKey* key = entity ? entity->Get<TerritoryKey>() : nullptr;
        return key && !key->ReadyToRevive() && !key->revived;
    }
    void Apply() override { GameManager::current->Get<TerritoryKeyController>()->SetReadyToRevive(*entity); }
    std::string_view Action() const override { return "TerritoryKeyRestore"; }
    Orvalib::OAEventParameters GetDescription() const override { return {{"item", territory}}; }

private:
    Ref<GameEntity> entity;
    std::string territory;
};

}  // namespace

WORLD_CONTROLLER(TerritoryKeyController)

TerritoryKey* TerritoryKeyController::TryGetTerritoryKey(std::string_view territory) const {
    return Find([territory](const TerritoryKey& key) { return key.territory == territory; });
}

std::optional<Cell> TerritoryKeyController::TryGetTerritoryKeyCell(std::string_view territory) const {
    const TerritoryKey* key = TryGetTerritoryKey(territory);
    return key ? std::optional(key->entity->GetCell()) : std::nullopt;
}

UnixMoment TerritoryKeyController::GetConstructionStartTime(std::string_view territory) const {
    const TerritoryKey* key = TryGetTerritoryKey(territory);
    return key ? key->constructionStartTime : UnixMoment();
}

bool TerritoryKeyController::Glows(const TerritoryKey& key) {
    const bool isFirst = key.territory == TerritoriesController::FIRST_TERRITORY;
    return App::AppManager::features->IsFeatureEnabled(isFirst ? App::Features::TerritoryKeyGlowing_Gazebo
                                                               : App::Features::TerritoryKeyGlowing);
}

void TerritoryKeyController::SetLockKeyObject(std::string_view territory, bool isLocked) {
    TerritoryKey* key = TryGetTerritoryKey(territory);
    if (!key) return LogError("Key object with name: {} wasn't found", territory);
    key->isManuallyLocked = isLocked;
    UpdateHold(*key);
}

// Rounded up, in whole numbers: floats would ask 61 of 100 for three fifths.
App::Price TerritoryKeyController::RevivePrice(const TerritoryKey& key) {
    const App::Price& full = key.entity->description.territoryKeyRevivePrice;
    const int left = key.jobRequired - key.jobDone;
    return {full.currency, left > 0 ? (left * full.IntValue() + key.jobRequired - 1) / key.jobRequired : 0};
}

void TerritoryKeyController::RestoreForPay(const GameEntity& entity) const {
    if (const TerritoryKey* key = GetItem(entity))
        App::IProduct::WantedEvent.Raise(std::make_shared<TerritoryKeyRestoreProduct>(*key));
}

void TerritoryKeyController::OnHarvest(const GameEntity& target) {
    TerritoryKey* key = GetItem(target);
    if (!key) return;
    ++key->jobDone;
    App::PVAnalyticsEvent(App::AEvent::territoryHarvest,
                          {{"item", key->territory}, {"left", key->jobRequired - key->jobDone}})
        .Send();
    CheckHarvestedCompletely(*key);
}

void TerritoryKeyController::CheckHarvestedCompletely(const TerritoryKey& key) {
    if (key.jobDone < key.jobRequired) return;
    TerritoryKeyUpdatedStateEvent.Raise(key.territory, TerritoryKeyState::ReadyToRevive);
    UpdateHold(key);
}

void TerritoryKeyController::SetReadyToRevive(GameEntity& entity) {
    TerritoryKey* key = GetItem(entity);
    if (!key || key->ReadyToRevive() || key->revived) return;
    key->jobDone = key->jobRequired;
    CheckHarvestedCompletely(*key);
}

bool TerritoryKeyController::TryRevive(const GameEntity& entity) {
    TerritoryKey* key = GetItem(entity);
    if (!key || !key->ReadyToRevive()) return key;
    key->revived = true;
    TerritoryKeyUpdatedStateEvent.Raise(key->territory, TerritoryKeyState::Revived);
    manager->Get<TerritoriesController>()->Revive(key->territory);
    StageUtils::SaveWorld();
    return true;
}

bool TerritoryKeyController::OnMessage(const Message& message, GameEntity& entity) {
    if (const TerritoryKey* key = GetItem(entity); key && key->locked && message == EntityMessage::doubleTap)
        manager->Get<GuideController>()->GuideKeeperToObject({.position = entity.Position(),
                                                              .dragonTalkTrigger = DragonTalkTrigger::KO_cant_be_fixed,
                                                              .animationTriggers = {"Greeting"}});
    return (message == EntityMessage::click || message == EntityMessage::longTap) && TryRevive(entity);
}

void TerritoryKeyController::Activate() {
    GameSystem::Activate();
    ForEach([this](TerritoryKey& key) { FollowTerritory(key); });
    UpdateLifeForceRequiredLabels();
    whileActive += manager->harvestController->HarvestSuccessEvent.Subscribe(
        [this](GameEntity&, GameEntity& target, JobTrigger) { OnHarvest(target); });
    whileActive += manager->Get<TerritoriesController>()->TerritoryStateUpdateEvent.Subscribe(
        std::bind_front(&TerritoryKeyController::OnTerritoryUpdate, this));
    // The territories have subscribed before, so their states are the new ones by then.
    whileActive +=
        manager->mistController->VisibilityUpdatedEvent.Subscribe([this] { UpdateLifeForceRequiredLabels(); });
}

bool TerritoryKeyController::HasComponent(const EntityDescription& description) const {
    return !description.territoryKey.empty();
}

void TerritoryKeyController::UpdateProperties(TerritoryKey& key, const EntityDescription& description) {
    key.territory = description.territoryKey;
    key.jobRequired = description.territoryKeyReviveJob;
    key.jobDone = std::max(key.jobDone, 0);  // a damaged save may say less
}

// A key that stood under mist comes when that opens, and its territory may have more.
void TerritoryKeyController::OnItemAdded(TerritoryKey& key) {
    if (!IsActive()) return;
    FollowTerritory(key);
    UpdateLifeForceRequiredLabels();
}

void TerritoryKeyController::FollowTerritory(TerritoryKey& key) {
    const TerritoryState state = manager->Get<TerritoriesController>()->GetState(key.territory);
    key.locked = state == TerritoryState::Locked || state == TerritoryState::Dirty;
    UpdateHold(key);
}

void TerritoryKeyController::OnTerritoryUpdate(const std::string& name, TerritoryState state) {
    TerritoryKey* key = TryGetTerritoryKey(name);
    if (!key || state != TerritoryState::Clean) return;
    key->locked = key->lockedWithInfo = false;
    key->constructionStartTime = Orvalib::TimeTools::Now();
    TerritoryKeyUpdatedStateEvent.Raise(name, TerritoryKeyState::ReadyToBeFixed);
    UpdateHold(*key);
}

// Keepers may come only while there is work left that they can do.
void TerritoryKeyController::UpdateHold(const TerritoryKey& key) {
    if (key.locked || key.isManuallyLocked || key.revived || key.ReadyToRevive()) MakeBusy(*key.entity);
    else MakeFree(*key.entity);
}

void TerritoryKeyController::UpdateLifeForceRequiredLabels() {
    ForEach([this](TerritoryKey& key) {
        key.lockedWithInfo = key.locked && key.territory != TerritoriesController::FIRST_TERRITORY &&
                             manager->Get<TerritoriesController>()->GetState(key.territory) == TerritoryState::Dirty;
    });
}

}  // namespace Game
