#include "game/views/scenery/GameEnvironment.h"

#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameManager.h"
#include "game/land/TerritoriesController.h"
#include "game/stage/EnvironmentView.h"
#include "game/stage/GameStageController.h"
#include "game/views/sound/SoundManager.h"

namespace Game {

COMPONENT(GameEnvironment)
WORLD_CONTROLLER(GameEnvironmentController)

// The name of both the trigger and the state that it leads to.
static const Symbol lockedNotification = "LockedNotification";

EnvironmentLook GameEnvironment::GetEnvironmentState(TerritoryState territoryState) {
    switch (territoryState) {
    case TerritoryState::Dirty:
    case TerritoryState::Clean: return EnvironmentLook::Ruined;
    case TerritoryState::Revived: return EnvironmentLook::Revived;
    default: return EnvironmentLook::Locked;
    }
}

void GameEnvironment::OnCreated() {
    animator = &RequireComponent<Animator>();
    subscriptions += animator->StateLeftEvent.Subscribe([this](Symbol left) {
        if (left == lockedNotification) animationBusy = false;
    });
}

void GameEnvironment::Revive() {
    Show(EnvironmentLook::Revived, true);
    SoundManager::playSfx(Sfx::sfx_terrain_decor, true);  // all parts of a territory together sound once
}

void GameEnvironment::Show(EnvironmentLook next, bool animate) {
    state = next;
    animator->SetBool("Animate", animate);
    animator->SetInteger("State", static_cast<int>(state));
}

void GameEnvironment::PlayNotification() {
    if (state != EnvironmentLook::Locked || GameStageController::CurrentLevelType() == GameLevelType::Editor) return;
    if (!std::exchange(animationBusy, true)) animator->SetTrigger(lockedNotification);
}

void GameEnvironmentController::Prepare() {
    TerritoriesController& territories = *manager->Get<TerritoriesController>();
    untilDisposed += territories.StateLoadedEvent.Subscribe(
        [this](const std::string& name, TerritoryState state) { SetTerritoryState(name, state); });
    untilDisposed += territories.UnlockedEvent.Subscribe([this](const std::string& name) { Unlock(name); });
    untilDisposed += territories.RevivedEvent.Subscribe([this](const std::string& name) { Revive(name); });
}

void GameEnvironmentController::LoadFrom(const GameWorldState&) {
    map.Clear();
    const GameStageController* stage = GameStageController::current;
    if (!stage || !stage->environment) return;
    for (GameEnvironment* part : stage->environment->Object().GetInTree<GameEnvironment>())
        map[part->Object().name] = part;
}

std::vector<GameEnvironment*> GameEnvironmentController::PartAndTwin(std::string_view name) const {
    std::vector<GameEnvironment*> parts;
    for (const char* ending : {"", "_Shading"}) {
        const Ref<GameEnvironment>* part = map.Find(std::string(name) + ending);
        if (!part || !*part) break;
        parts.push_back(part->Get());
    }
    return parts;
}

void GameEnvironmentController::SetTerritoryState(std::string_view name, TerritoryState territoryState) {
    for (GameEnvironment* part : PartAndTwin(name)) part->SetState(territoryState);
}

void GameEnvironmentController::Unlock(std::string_view name) {
    for (GameEnvironment* part : PartAndTwin(name)) part->Unlock();
}

void GameEnvironmentController::Revive(std::string_view name) {
    for (GameEnvironment* part : PartAndTwin(name)) part->Revive();
}

}  // namespace Game
