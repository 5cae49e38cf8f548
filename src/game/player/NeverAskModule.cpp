#include "game/player/NeverAskModule.h"

#include "app/AppManager.h"

namespace App {

APP_MODULE(NeverAskModule, neverAsk)

bool NeverAskModule::GetValue(std::string_view key) const {
    const bool* flag = Saved().flags.Find(key);
    return flag && *flag;
}

}  // namespace App
