#include "framework/assets/BaseViewFactory.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "framework/assets/BaseResourceManager.h"

namespace Orvalib {

static bool Lists(const std::vector<std::string_view>& names, std::string_view name) {
    return std::ranges::find(names, name) != names.end();
}

BaseViewFactory::BaseViewFactory(Settings settings)
    : LinkFactory(settings.assetTypes, settings.packages), settings(std::move(settings)) {}

Routine BaseViewFactory::OnInit() {
    poolMap.container = &BaseResourceManager::instance->Object();
    for (const std::string_view name : settings.preloadingAssets) Preload(name);
    co_return;
}

BaseAssetComponent* BaseViewFactory::Create(std::string_view name, SceneObject& parent, PoolsMap* externalMap,
                                            IsView isView) {
    const AssetLink* link = map.Find(name);
    if (!link) return nullptr;
    const auto wrongKind = [&] { return DataError(fmt::format("The template {} is a view of another kind", name)); };

    const Symbol key = name;
    PoolList& pool = (externalMap ? *externalMap : poolMap)[key];
    if (SceneObject* waiting = pool.TryGet(parent)) {
        auto* view = waiting->Get<BaseAssetComponent>();
        if (isView(view)) return view;
        pool.ToPool(*waiting);
        throw wrongKind();
    }

    const Template* source = link->Get() ? Template::Find(key) : nullptr;
    if (!source) return nullptr;
    SceneObject& made = source->InstantiateInactive(parent);
    auto* view = made.Get<BaseAssetComponent>();
    if (!isView(view)) {
        made.Destroy();
        throw wrongKind();
    }
    view->assetKey.FromText(name);
    if (externalMap || settings.isPoolInUse || Lists(settings.alwaysPooled, name)) view->SetPool(&pool);
    made.SetActive(source->IsRootActive());
    return view;
}

SceneObject* BaseViewFactory::CreateDummyObject(SceneObject& parent, std::string_view lostName) const {
    if (!settings.lostError.empty()) return LogError("{}{}", settings.lostError, lostName), nullptr;
    return &parent.AddChild(lostName.empty() ? "DummyView" : fmt::format("DummyView {}", lostName));
}

std::vector<std::string> BaseViewFactory::Names() const {
    std::vector<std::string> names;
    for (const auto [name, link] : map) names.push_back(name);
    return names;
}

void BaseViewFactory::Preload(std::string_view name) const {
    if (const AssetLink* link = map.Find(name)) link->LoadSource();
}

void BaseViewFactory::Unload(std::string_view name) const {
    if (const AssetLink* link = map.Find(name); link && !Lists(settings.preloadingAssets, name)) link->Unload();
}

}  // namespace Orvalib
