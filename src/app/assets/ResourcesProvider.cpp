#include "app/assets/ResourcesProvider.h"

#include "app/AppManager.h"
#include "app/assets/Factories.h"
#include "app/loading/LoadingTooltipsManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/server/Summary.h"
#include "game/data/EntityFactory.h"
#include "game/designs/LevelFactory.h"
#include "game/stage/EnvironmentView.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "game/views/ground/MistViewPartFactory.h"
#include "game/views/sound/SoundFactory.h"

using namespace Orvalib;

namespace App {

COMPONENT(ResourcesProvider)
APP_MODULE(ResourcesProvider, resourceProvider, summaryManager, loadingTooltipsManager)

template <class T, class... Args>
void ResourcesProvider::Register(T*& field, Args&&... args) {
    field = AddFactory<T>(std::forward<Args>(args)...);
    forgetFactories.push_back([&field] { field = nullptr; });
}

// In this order they get their packages and initialise.
void ResourcesProvider::Prepare() {
    instance = this;
    Register(DialogFactory);
    Register(EntityFactory);
    Register(LevelFactory);
    Register(SoundFactory);

    Register(EntityViewFactory);
    Register(EnvironmentPartViewFactory);
    Register(MistViewPartFactory);
    Register(TooltipFactory);
    Register(UiArrowFactory);
    Register(marketTabFactory);
    Register(commonFactory, std::vector{AssetType::Common}, LinkFactory::Packages::KeptOpen);
    Register(EventWidgetFactory);
    Register(EventFxFactory);
}

bool ResourcesProvider::HasEntityView(std::string_view name) {
    return !EntityViewFactory || EntityViewFactory->HasView(name);
}

ResourcesProvider::~ResourcesProvider() {
    if (instance != this) return;
    for (const auto& forget : forgetFactories) forget();
    instance = nullptr;
}

}  // namespace App
