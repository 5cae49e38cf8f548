#include "game/stage/WorldPersistenceController.h"

#include "engine/core/ComponentClass.h"
#include "engine/device/Preferences.h"
#include "framework/persistence/PersistenceManager.h"
#include "game/core/GameWorldState.h"
#include "game/stage/GameStageController.h"

using namespace Orvalib;

namespace Game {
namespace {

PKey Slot(std::string id) { return PKey::Create(std::move(id), PKey::Type::Game); }

}  // namespace

COMPONENT(WorldPersistenceController)

// A world that was never built to its end is not saved.
void WorldPersistenceController::Init(GameStageController& stage) {
    this->stage = &stage;
    untilDestroyed += Preferences::Current().ClosingEvent.Subscribe([this] {
        if (GameStageController::IsWorldActive()) DoSave(false);
    });
}

void WorldPersistenceController::Save(SaveRequestType type) {
    if ((static_cast<int>(type) & ~static_cast<int>(mask)) == 0) saveRequired = true;
}

// While it is switched off it saves nothing. The old slot goes only when the new one is written, and both reach the
// disk together.
void WorldPersistenceController::DoSave(bool immediate) {
    if (!std::exchange(saveRequired, false) || !IsEnabled()) return;
    bool saved = false;
    Guard([&] {
        PersistenceManager::SaveSnapshot(stage->GetState(), Slot(stage->PersistenceKey()),
                                         immediate || needClearBackwardCompatibilitySave);
        saved = true;
    });
    Preferences::Current().HoldOpen(this, !saved);
    if (!saved) return LogError("The world {} cannot be saved: its last whole save stays", stage->PersistenceKey());
    if (!std::exchange(needClearBackwardCompatibilitySave, false)) return;
    LogInfo("[B] need to clear bc key, saving immediately");
    PersistenceManager::Clear(Slot(stage->BackwardCompatibilityPersistenceKey()));
}

bool WorldPersistenceController::TryLoad(GameWorldState& state) {
    const std::string main = stage->PersistenceKey(), older = stage->BackwardCompatibilityPersistenceKey();
    if (older == main) {
        LogInfo("[B] bc key equals main key: {}", main);
    } else {
        LogInfo("[B] bc key {}, main key {}", older, main);
        needClearBackwardCompatibilitySave = PersistenceManager::TryLoad(state, Slot(older));
        if (needClearBackwardCompatibilitySave) {
            LogInfo("[B] loaded bc key, set need to clear bc key flag");
            return true;
        }
        LogInfo("[B] can't load bc key");
    }
    LogInfo("[B] loading main key");
    return PersistenceManager::TryLoad(state, Slot(main));
}

void WorldPersistenceController::KeepSaveAside() const {
    PersistenceManager::KeepAside(Slot(needClearBackwardCompatibilitySave ? stage->BackwardCompatibilityPersistenceKey()
                                                                          : stage->PersistenceKey()));
}

void WorldPersistenceController::RemoveSave() { PersistenceManager::Clear(Slot(stage->PersistenceKey())); }

void WorldPersistenceController::StartSaving() { StartRoutine(SaveNowAndThen()); }

void WorldPersistenceController::StopSaving() {
    if (IsEnabled()) DoSave(true);
    SetEnabled(false);
    Preferences::Current().HoldOpen(this, false);
}

Routine WorldPersistenceController::SaveNowAndThen() {
    while (true) {
        co_await Seconds(savingInterval);
        Save(SaveRequestType::AutoSaving);
    }
}

}  // namespace Game
