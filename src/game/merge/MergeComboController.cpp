#include "game/merge/MergeComboController.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/utils/TimeTools.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameWorldState.h"
#include "game/core/components/EntitySource.h"
#include "game/data/EntityFactory.h"
#include "game/data/GameTools.h"
#include "game/merge/MergeComboManager.h"
#include "game/merge/MergeController.h"

using namespace Orvalib;

namespace Game {

COMPONENT(MergeComboController)
WORLD_CONTROLLER(MergeComboController)

void MergeComboController::LoadFrom(const GameWorldState& state) {
    for (const RunningCombo& combo : state.combos) {
        activeCombos.push_back({.level = combo.level, .chainGroup = combo.chainGroup});
        spawnOrbPlace = combo.place;
    }
}

void MergeComboController::SaveTo(GameWorldState& state) {
    state.combos.clear();
    for (const MergeCombo& combo : activeCombos)
        if (combo.level > 0) state.combos.push_back({combo.level, combo.chainGroup, spawnOrbPlace});
}

void MergeComboController::Activate() {
    BaseGameController::Activate();
    whileActive +=
        manager->mergeController->MergeEvent.Subscribe([this](const MergeResultInfo& merge) { UpdateCombo(merge); });
}

void MergeComboController::Dispose() {
    activeCombos.clear();
    BaseGameController::Dispose();
}

void MergeComboController::UpdateCombo(const MergeResultInfo& merge) {
    const EntityType merged = merge.fromEntityDescription.entityType;
    spawnOrbPlace = {merge.root.x, merge.root.y, 0};
    MergeCombo& combo = ContinueOrBegin(merged);
    combo.deathTimestamp = TimeTools::Now() + comboDuration * 1000;

    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(merged);
    if (!chain) {
        combo.requiredEntityTypes = merge.drop.ToPlainList();
        combo.chainGroup = MergeComboManager::defaultGroup;
    } else if (const EntityType next = chain->GetNextEntity(merged)) {
        combo.requiredEntityTypes = {next};
        combo.chainGroup = chain->group.Text();
    } else {
        const auto place = activeCombos.begin() + (&combo - activeCombos.data());
        const MergeCombo ended = std::move(combo);
        activeCombos.erase(place);
        SpawnReward(ended.chainGroup, ended.level);
    }
}

MergeComboController::MergeCombo& MergeComboController::ContinueOrBegin(EntityType merged) {
    for (MergeCombo& combo : activeCombos) {
        if (std::ranges::count(combo.requiredEntityTypes, merged) == 0) continue;
        ++combo.level;
        ComboGrewEvent.Raise(combo.level, spawnOrbPlace);
        return combo;
    }
    return activeCombos.emplace_back();
}

void MergeComboController::OnUpdate() {
    if (!manager->GameStarted()) return;
    for (auto i = std::ssize(activeCombos) - 1; i >= 0; i = std::min(i, std::ssize(activeCombos)) - 1) {
        if (activeCombos[i].deathTimestamp >= TimeTools::Now()) continue;
        const MergeCombo ended = std::move(activeCombos[i]);
        activeCombos.erase(activeCombos.begin() + i);
        SpawnReward(ended.chainGroup, ended.level);
        ComboGotEvent.Raise(ended.level);
    }
}

void MergeComboController::SpawnReward(std::string_view chainGroup, int comboLevel) {
    const DropFormula* reward = App::AppManager::mergeComboManager->TryGetReward(comboLevel, chainGroup);
    if (!reward) return;

    const Vector3 nearby =
        GameTools::RandomGroundedPositionAround(spawnOrbPlace, EntityCreator::DEFAULT_POSITION_NOISE);
    EntityCreator{.position = nearby, .useOrbType = OrbType::ComboReward}.SpawnOrb(PackOf(*reward));
}

}  // namespace Game
