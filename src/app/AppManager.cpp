#include "app/AppManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/scene/Scenes.h"
#include "framework/persistence/PersistenceIOManager.h"

using namespace Orvalib;

namespace App {

COMPONENT(AppManager)

void AppManager::OnCreated() {
    if (instance) return Object().Destroy();
    instance = this;
    Scenes::DontDestroyOnLoad(Object());
    PersistenceIOManager::LoadAutoPersistenceArchive();
    BaseAppManager::OnCreated();
}

void AppManager::OnDestroyed() {
    if (instance != this) return;
    BaseAppManager::OnDestroyed();
}

}  // namespace App
