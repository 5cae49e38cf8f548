#pragma once

#include "engine/content/AssetName.h"
#include "framework/assets/BaseResourceManager.h"

namespace Game {
class EntityFactory;
class EnvironmentPartViewFactory;
class GameEntityViewFactory;
class LevelFactory;
class MistViewPartFactory;
}  // namespace Game

namespace App {

class DialogFactory;
class EventFxFactory;
class EventWidgetFactory;
class MarketTabFactory;
class SoundFactory;
class UiArrowsFactory;
class UiCustomTooltipFactory;

// The game's resource manager: through it everybody reaches the factories, and the root learns the scene of each kind
// of stage.
class ResourcesProvider : public Orvalib::BaseResourceManager {
public:
    static inline ResourcesProvider* instance = nullptr;

    // The factories exist once this module is prepared, and have their content once it is initialized.
    static inline App::DialogFactory* DialogFactory = nullptr;
    static inline Game::EntityFactory* EntityFactory = nullptr;
    static inline Game::LevelFactory* LevelFactory = nullptr;
    static inline App::SoundFactory* SoundFactory = nullptr;
    static inline Game::GameEntityViewFactory* EntityViewFactory = nullptr;
    // True before there are any views, for the packer knows the catalogue earlier.
    static bool HasEntityView(std::string_view name);
    static inline Game::EnvironmentPartViewFactory* EnvironmentPartViewFactory = nullptr;
    static inline Game::MistViewPartFactory* MistViewPartFactory = nullptr;
    static inline UiCustomTooltipFactory* TooltipFactory = nullptr;
    static inline UiArrowsFactory* UiArrowFactory = nullptr;
    static inline MarketTabFactory* marketTabFactory = nullptr;
    // It makes nothing, and only keeps the packages of its type open.
    static inline Orvalib::LinkFactory* commonFactory = nullptr;
    static inline App::EventWidgetFactory* EventWidgetFactory = nullptr;
    static inline App::EventFxFactory* EventFxFactory = nullptr;

    ~ResourcesProvider() override;

    void Prepare() override;
    float LoadingProgressWeight() const override { return 30; }

    TemplateName GardenScene, LevelScene, TutorialLevelScene, TimeLevelScene, EventLocationScene;
    TemplateName EditorScene, TestScene, PlayTestScene;

    FIELDS(ResourcesProvider, GardenScene, LevelScene, TutorialLevelScene, TimeLevelScene, EventLocationScene,
           EditorScene, TestScene, PlayTestScene)

private:
    template <class T, class... Args>
    void Register(T*& field, Args&&... args);

    std::vector<std::function<void()>> forgetFactories;
};

}  // namespace App
