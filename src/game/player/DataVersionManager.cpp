#include "game/player/DataVersionManager.h"

#include "app/AppManager.h"

namespace App {

APP_MODULE(DataVersionManager, versionManager)

}  // namespace App
