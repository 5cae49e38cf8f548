#include "app/AppManager.h"

#include "engine/core/ComponentClass.h"

namespace App {

COMPONENT(AppManager)

void AppManager::OnCreated() {
    if (instance) return Object().Destroy();
    instance = this;
    BaseAppManager::OnCreated();
}

void AppManager::OnDestroyed() {
    if (instance != this) return;
    BaseAppManager::OnDestroyed();
}

}  // namespace App
