/*
 * Runs one world: it creates the layers and controllers, loads and saves their state, and updates
 * the controllers frame by frame. Play activates the controllers, lets them catch up on the time
 * away and starts the loop, which Dispose stops. The loaded state is kept for the whole session,
 * since saving falls back on it for what no controller could read. A controller that fails while
 * preparing or loading is noted in `notLoaded` and does not save.
 */
#include "game/core/GameManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameSystem.h"
#include "game/core/GameWorldState.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/MistLayer.h"
#include "game/core/board/TerrainLayer.h"

using Orvalib::TimeTools::Now;

namespace Game {
namespace {

// Turns milliseconds into the seconds that controllers expect, so 1500 becomes 1.5. Zero or a
// negative span, as after the clock was set back, is ignored.
void CatchUp(const std::vector<BaseGameController*>& controllers, std::int64_t millisecondsAway) {
    if (millisecondsAway <= 0) return;
    for (BaseGameController* controller : controllers)
        Guard([&] { controller->OnFastForward(static_cast<float>(millisecondsAway) / 1000); }, controller);
}

}  // namespace

COMPONENT(GameManager)

GameManager::GameManager(Views views) : views(views), loadedState(std::make_unique<GameWorldState>()) {}
GameManager::~GameManager() = default;

void GameManager::OnCreated() {
    isometricWorld = &RequireComponent<IsometricWorld>();
    terrainLayer = &Object().AddChild("TerrainLayer").Add<TerrainLayer>();
    mistLayer = &Object().AddChild("MistLayer").Add<MistLayer>();
    contentLayer = &Object().AddChild("ContentLayer").Add<GameContentLayer>(*this);
    // The layers come first, so that controllers added here find the pointers to them set.
    WorldController::AddAllTo(*this);
    current = this;
}

void GameManager::OnDestroyed() {
    // Another manager may have become the current one since, and must stay so.
    if (current == this) current = nullptr;
}

void GameManager::Enrol(BaseGameController& controller) {
    // A second controller of the same class or the same id is refused. Many may share the id None,
    // because Find gives null for it.
    if (Find(typeid(controller)) || Find(controller.Id()))
        throw std::logic_error(ShortClassName(typeid(controller)) + ": the world has such a controller already");
    controllers.push_back(&controller);
    controllersByType[&typeid(controller)] = &controller;
    // One controller can be a system and a locker as well. Systems keep the order of enrolment,
    // which is also the order in which they hear of a new entity.
    if (auto* system = dynamic_cast<IGameEntitySystem*>(&controller)) entitySystems.push_back(system);
    if (auto* locker = dynamic_cast<IEntityCreationLocker*>(&controller)) entityCreationLockers.push_back(locker);
}

BaseGameController* GameManager::Find(const std::type_info& type) const {
    const auto found = controllersByType.find(&type);
    return found == controllersByType.end() ? nullptr : found->second;
}

BaseGameController* GameManager::Find(GameControllerId id) const {
    if (id == GameControllerId::None) return nullptr;
    const auto found = std::ranges::find(controllers, id, &BaseGameController::Id);
    return found == controllers.end() ? nullptr : *found;
}

void GameManager::Init() {
    // All controllers finish PreInit before the first one prepares.
    for (BaseGameController* controller : controllers) controller->PreInit(*this);
    for (BaseGameController* controller : controllers) {
        GuardLoading(*controller, [&] { controller->Prepare(); });
        // Set even if Prepare failed: such a controller still gets updates but is left out of
        // saving.
        controller->isInitialized = true;
    }
}

void GameManager::LoadFrom(GameWorldState&& state) {
    contentLayer->Clear();
    *loadedState = std::move(state);
    // Controllers load before the content layer, because restoring an entity needs the saved
    // components that its systems hold.
    for (BaseGameController* controller : controllers)
        GuardLoading(*controller, [&] { controller->LoadFrom(*loadedState); });
    terrainLayer->SetState(loadedState->terrain);
    contentLayer->SetState(loadedState->layer, loadedState->entities);
}

void GameManager::GuardLoading(BaseGameController& controller, const std::function<void()>& step) try {
    step();
} catch (...) {
    LogException(&controller);
    // A controller that fails in both Prepare and LoadFrom is listed twice, which does no harm, as
    // the list is only asked whether it contains one.
    notLoaded.push_back(&controller);
}

void GameManager::SaveInto(GameWorldState& state) {
    // KeepUnreadStates reads this map to see which entities still exist, so it has to be filled
    // before that call.
    state.layer = contentLayer->GetState();
    // Keep the loaded values; whoever owns one of these overwrites it when it saves, unless it has failed to load.
    state.territories = loadedState->territories;
    state.interactives = loadedState->interactives;
    state.scenarios = loadedState->scenarios;
    state.quests = loadedState->quests;
    state.statistics = loadedState->statistics;
    for (BaseGameController* controller : controllers)
        if (std::ranges::count(notLoaded, controller) == 0) controller->SaveTo(state);
    state.terrain = terrainLayer->GetState();
    KeepUnreadStates(state);
}

// Carries over saved data that no system of this version reads, or that belongs to what this content lacks, so that the
// version and the content that wrote it find it again.
void GameManager::KeepUnreadStates(GameWorldState& state) const {
    state.unknown = loadedState->unknown;
    state.entities.unknown = loadedState->entities.unknown;
    for (IGameSystemState* target : state.entities.States()) {
        const TypeInfo* type = &target->ComponentType();
        const auto system = std::ranges::find(entitySystems, type, &IGameEntitySystem::SavedType);
        // A system that loaded properly has written its own components, and those must not be
        // overwritten with old ones.
        if (system != entitySystems.end() && std::ranges::count(notLoaded, *system) == 0) continue;
        const IGameSystemState& loaded = *loadedState->entities.Find(*type);
        // Entities removed since loading are skipped. If the loaded state has "a" and "b" and "b"
        // has left the world, only "a" is carried over.
        for (const std::string& id : loaded.Ids())
            if (state.layer.map.Contains(id)) target->SetState(id, loaded.GetState(id));
    }
    // These entities were never created, so no system holds their components, and all of them come
    // from the loaded state.
    for (const auto [id, type] : contentLayer->UnknownEntities()) state.entities.CopyEntity(id, loadedState->entities);
}

// A scenario that is under way sets its white list as soon as it is activated, in the middle of this.
void GameManager::Activate() {
    if (activated) return;
    for (BaseGameController* controller : controllers)
        if (!controller->IsActive()) Guard([&] { controller->Activate(); }, controller);
    // Set only after the loop, so that ApplyWhiteLists does nothing while controllers are still
    // being activated. The lists set meanwhile are applied once, below.
    activated = true;
    if (!whiteLists.Entries().empty()) ApplyWhiteLists();
}

void GameManager::Play(std::int64_t millisecondsAway) {
    if (loop) return LogWarning("Game manager double init!");
    Activate();
    CatchUp(controllers, millisecondsAway);
    // A world that is loaded in the background hears only of the return.
    untilDestroyed += Frame::Current().PauseEvent.Subscribe([this, pausedAt = Now()](bool paused) mutable {
        // A pause that begins at 10000 and ends at 70000 gives a catch-up of 60 seconds.
        if (paused) pausedAt = Now();
        else if (loop) CatchUp(controllers, Now() - pausedAt);
    });
    gameStarted = true;
    loop = StartRoutine(WorldLoop());
}

Routine GameManager::WorldLoop() {
    for (BaseGameController* controller : controllers) Guard([&] { controller->OnFirstUpdate(); });
    while (true) {
        Step();
        co_await GameYield::Next();
    }
}

void GameManager::Step() {
    FrameStartEvent.Raise();
    // The active controllers are picked once per frame. One that is switched off during the frame
    // still gets both its updates, and one that is switched on starts with the next.
    updating.clear();
    std::ranges::copy_if(controllers, std::back_inserter(updating), &BaseGameController::IsActive);
    // The world may be left in the middle of a frame.
    for (const auto update : {&BaseGameController::OnWorldUpdate, &BaseGameController::OnWorldLateUpdate})
        for (BaseGameController* controller : updating)
            if (controller->isInitialized) Guard([&] { (controller->*update)(); });
}

void GameManager::Dispose() {
    if (!loop) return LogWarning("Game manager already shutdown");
    // Emptying `loop` makes a second Dispose only log, and lets Play start the world again.
    StopRoutine(std::exchange(loop, {}));
    activated = false;
    for (BaseGameController* controller : controllers) Guard([&] { controller->Dispose(); });
}

void GameManager::SetControllerWhiteList(GameControllerId mask, Owner responsible) {
    // Before activation the list is only stored, and Activate applies it later.
    whiteLists.Set(responsible, mask);
    ApplyWhiteLists();
}

void GameManager::RemoveControllerWhiteList(Owner responsible) {
    whiteLists.Remove(responsible);
    ApplyWhiteLists();
}

bool GameManager::IsAllowed(const BaseGameController& controller) const {
    // All bits of the id must be in the mask. With Drag and Merge allowed the mask is 17: Merge
    // passes, as 17 & 16 is 16, but Pick fails, as 17 & 2 is 0.
    return (whiteLists.Composed() & controller.Id()) == controller.Id();
}

bool GameManager::Allows(EntityUse use, const GameEntity& entity) const {
    const auto locks = locksAgainst.find(use);
    // A use without any locks is allowed; otherwise a single lock that calls the entity busy
    // forbids it.
    return locks == locksAgainst.end() ||
           std::ranges::none_of(locks->second, [&](const auto* lock) { return lock->IsEntityBusy(entity); });
}

std::vector<IEntityLock*> GameManager::LocksAgainst(EntityUse use) const {
    const auto locks = locksAgainst.find(use);
    if (locks == locksAgainst.end()) return {};
    return {locks->second.begin(), locks->second.end()};
}

void GameManager::ApplyWhiteLists() {
    if (!activated) return;
    for (BaseGameController* controller : controllers) {
        // Controllers with the id None are beyond the reach of white lists. The others are
        // switched only if their state differs from what the lists allow, so none is activated
        // twice.
        if (controller->Id() == GameControllerId::None || IsAllowed(*controller) == controller->IsActive()) continue;
        Guard([&] { controller->IsActive() ? controller->Deactivate() : controller->Activate(); }, controller);
    }
}

}  // namespace Game
