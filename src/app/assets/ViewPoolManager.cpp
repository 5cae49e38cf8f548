#include "app/assets/ViewPoolManager.h"

#include "app/AppManager.h"

namespace App {

APP_MODULE(ViewPoolManager, viewPoolManager)

}  // namespace App
