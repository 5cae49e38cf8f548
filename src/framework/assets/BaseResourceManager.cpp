#include "framework/assets/BaseResourceManager.h"

#include "engine/content/Content.h"
#include "framework/GameConfig.h"
#include "framework/assets/BundlesAssetProvider.h"
#include "framework/modules/BaseAppManager.h"
#include "framework/server/Summary.h"
#include "framework/utils/YieldTools.h"

namespace Orvalib {

BaseResourceManager::~BaseResourceManager() {
    if (instance == this) instance = nullptr;
}

static BaseSummaryManager* FindSummaryManager() {
    for (BaseAppModule* module : BaseAppManager::modules)
        if (auto* found = dynamic_cast<BaseSummaryManager*>(module)) return found;
    return nullptr;
}

std::unique_ptr<AbstractAssetProvider> BaseResourceManager::CreateProvider() {
    const BuildConfig& config = GameConfig::buildConfig;
    if (config.resources == AssetPacking::embeded) return std::make_unique<EmbeddedAssetProvider>(GatherUsers());

    BundlesAssetProvider::Settings settings{.shippedFolder = Content::ShippedFolder(), .console = config.console};
    BaseSummaryManager* summaryManager =
        config.resources == AssetPacking::remoteBundles ? FindSummaryManager() : nullptr;
    const auto offer = [summaryManager] {
        return summaryManager->GetSummary()->GetBundlesInfo().value_or(std::vector<BundleInfo>());
    };
    const bool isSummaryLate = summaryManager && !summaryManager->SummaryReceived();
    settings.isSummaryLate = isSummaryLate;
    if (summaryManager && !isSummaryLate) settings.summaryBundles = offer();
    auto provider = std::make_unique<BundlesAssetProvider>(GatherUsers(), std::move(settings), *this);
    if (isSummaryLate)
        untilDestroyed += summaryManager->SummaryReceivedEvent.Subscribe(
            [offer, &provider = *provider] { provider.DownloadForNextStart(offer()); });
    return provider;
}

Routine BaseResourceManager::Init() {
    instance = this;
    assetProvider = CreateProvider();
    co_await assetProvider->LoadResources();

    std::vector<Routine> inits;
    for (const auto& factory : factories) {
        factory->routineHolder = this;
        inits.push_back(factory->OnInit());
    }
    co_await YieldTools::Parallel(this, std::move(inits));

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
