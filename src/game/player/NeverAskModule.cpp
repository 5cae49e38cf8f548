#include "game/player/NeverAskModule.h"
#include "app/AppManager.h"

using Orvalib::PersistenceManager;

namespace App {

APP_MODULE(NeverAskModule, neverAsk)

bool NeverAskModule::GetValue(std::string_view key) const {
    const bool* flag = state.flags.Find(key);
    return flag && *flag;
}

void NeverAskModule::SetValue(std::string_view key, bool value) {
    state.flags[key] = value;
    dirty = true;
}

Routine NeverAskModule::Init() {
    co_await PersistenceManager::LoadAsync<State>(persistenceKey, [this](State loaded) { state = std::move(loaded); });
    isInitialized = true;
}

void NeverAskModule::WriteState() { PersistenceManager::Save(state, persistenceKey, true); }

}  // namespace App
