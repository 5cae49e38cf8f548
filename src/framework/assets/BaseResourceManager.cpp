#include "framework/assets/BaseResourceManager.h"

#include "engine/core/Log.h"
#include "framework/modules/BaseAppManager.h"
#include "framework/utils/YieldTools.h"

namespace Orvalib {

BaseResourceManager::~BaseResourceManager() {
    if (instance == this) instance = nullptr;
}

Routine BaseResourceManager::Init() {
    instance = this;
    assetProvider = std::make_unique<EmbeddedAssetProvider>(GatherUsers());
    co_await assetProvider->LoadResources();

    std::vector<Routine> inits;
    for (const auto& factory : factories) {
        factory->routineHolder = this;
        inits.push_back(factory->OnInit());
    }
    co_await YieldTools::Parallel(*this, std::move(inits));

    assetProvider->OnAppInitialized();
    isInitialized = true;
}

std::vector<IAssetsUser*> BaseResourceManager::GatherUsers() const {
    std::vector<IAssetsUser*> users;
    for (const auto& factory : factories) users.push_back(factory.get());
    for (BaseAppModule* module : BaseAppManager::modules)
        if (auto* user = dynamic_cast<IAssetsUser*>(module)) users.push_back(user);
    return users;
}

void BaseResourceManager::SetGarbageCollectionOn(bool on) {
    isGarbageCollectionOn = on;
    LogInfo("GarbageCollection is {}", on ? "True" : "False");
}

}  // namespace Orvalib
