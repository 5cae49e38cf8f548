#include "wiki/DragonChainInfo.h"

#include "game/core/GameManager.h"
#include "game/core/components/LandComponents.h"
#include "game/data/EntityDescription.h"
#include "game/merge/MergeController.h"

using namespace Game;

namespace App {
namespace {

int PowerOf(const GameEntity& entity) {
    const LifeForceSource* source = entity.Get<LifeForceSource>();
    return source ? source->force : 0;
}

}  // namespace

bool DragonChainInfo::Holds(GameEntity& entity) const {
    const EntityData* entry = dragonsMap.Find(entity.Type());
    return entry && std::ranges::count(entry->dragons, Ref(&entity)) > 0;
}

void DragonChainInfo::AddEntity(GameEntity& entity) {
    if (Holds(entity)) return;
    power += PowerOf(entity);
    unknown = false;
    dragonsMap[entity.Type()].dragons.push_back(&entity);
    UpdateDragonInfo(entity.Type());
    DragonAddedEvent.Raise(entity);
}

void DragonChainInfo::RemoveEntity(GameEntity& entity) {
    if (!Holds(entity)) return;
    power -= PowerOf(entity);
    std::erase(dragonsMap[entity.Type()].dragons, Ref(&entity));
    UpdateDragonInfo(entity.Type());
}

void DragonChainInfo::UpdateAllDragonInfo() {
    for (const auto [type, entry] : dragonsMap) UpdateDragonInfo(type);
}

void DragonChainInfo::UpdateDragonInfo(EntityType type) {
    EntityData& entry = dragonsMap[type];
    const int count = static_cast<int>(entry.dragons.size());
    const MergeRules& bookRules = CommonMergeRules();
    const MergeRules* inForce = GameManager::current->mergeController->TryGetMergeRules(type);
    entry.mergeable = MergeController::IsMergeable(type);
    entry.restrictedMergeCount = (inForce ? *inForce : bookRules).GetBestMerge(count);
    entry.bookMergeCount = bookRules.GetBestMerge(count);
    entry.mergeConfirmRequired = entry.restrictedMergeCount < entry.bookMergeCount;
    entry.lack = std::max(0, bookRules.Rules().back().size - count);
    UpdateEvent.Raise();
}

DragonChainInfo::EntityRefs DragonChainInfo::Dragons() const {
    EntityRefs all;
    for (const EntityDescription* description : chain.entities)
        if (const EntityData* entry = dragonsMap.Find(description->entityType))
            std::ranges::copy(entry->dragons, std::back_inserter(all));
    return all;
}

bool DragonChainInfo::HasHadEggs() const {
    return std::ranges::any_of(chain.entities, [this](const EntityDescription* description) {
        return description->level == 0 && dragonsMap.Contains(description->entityType);
    });
}

GameEntity* DragonChainInfo::FirstToMerge() const {
    for (const auto [type, entry] : dragonsMap)
        if (entry.MergeAvailable()) return entry.dragons.front().Get();
    return nullptr;
}

bool DragonChainInfo::RestrictedMergeAvailable() const {
    for (const auto [type, entry] : dragonsMap)
        if (entry.RestrictedMergeAvailable()) return true;
    return false;
}

}  // namespace App
