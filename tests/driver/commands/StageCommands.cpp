#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/assets/AssetType.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/content/Content.h"
#include "engine/core/Random.h"
#include "engine/data/Json.h"
#include "engine/scene/Scenes.h"
#include "framework/assets/ContentTrial.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "levels/EventLocationController.h"
#include "levels/GameLevelControllers.h"
#include "levels/ui/GameLevelUI.h"
#include "tests/driver/Driver.h"
#include "ui/dialogs/DialogManager.h"

#include "game/data/EntityDescription.h"

using namespace Game;
using App::AppManager;

namespace {

LevelFactory& Levels() { return *App::ResourcesProvider::LevelFactory; }

template <class T>
T& Found(T* thing, std::string_view what) {
    if (!thing) throw DataError(fmt::format("there is no {}", what));
    return *thing;
}

// The loading screen passes in long frames, so a test gets through it in few.
GameStageController& Stage(Driver& driver) {
    // Refused content brings a new application, even after the first one has begun its stage.
    const auto app = []() -> AppManager& { return Found(AppManager::instance, "application"); };
    const auto isLoading = [&] { return !app().IsInitialized() || Orvalib::ContentTrial::Current().IsRunning(); };
    driver.program.givesConsent = true;
    for (int frames = 0; frames < 600 && isLoading(); ++frames) driver.program.Step(0.1);
    driver.WaitUntil("the stage", [&] { return !app().IsLoading(); }, 1);
    return Found(GameStageController::current, "stage");
}

void Garden(Driver& driver, const Arguments&) {
    Stage(driver);
    AppManager::instance->LoadGarden();
    Stage(driver);
}

void Level(Driver& driver, const Arguments& arguments) {
    Stage(driver);
    const std::string name = arguments.Get(0);
    const std::string id = std::isdigit(name[0]) ? "level_" + name : name;
    GameLevelConfig& level = Found(Levels().TryGetLevel(id), id);
    GameLevelControllerBase::BeginNewRun(level);
    AppManager::instance->LoadLevel(level);
    Stage(driver);
    UI::DialogManager& dialogs = *AppManager::dialogManager;
    driver.WaitUntil("the end of the greeting", [&] {
        const bool greeted = !GameLevelUIBase::CurrentLevelUI()->IsGreeting();
        dialogs.HideAll();
        if (dialogs.Top()) dialogs.Top()->Object().Destroy();  // the goal, which would fly for a second
        return greeted;
    });
}

void Island(Driver& driver, const Arguments& arguments) {
    Stage(driver);
    const std::string eventId = arguments.Get(0, Levels().GetEventLocations().at(0)->eventId);
    AppManager::instance->LoadEventLocation(Found(Levels().TryGetConfigByEventId(eventId), "such island"));
    Stage(driver);
}

void Win(Driver& driver, const Arguments&) {
    Found(dynamic_cast<GameLevelControllerBase*>(&Stage(driver)), "level here").LevelWonGameInvoke();
}

void Leave(Driver& driver, const Arguments&) {
    GameStageController* stage = &Stage(driver);
    if (auto* island = dynamic_cast<EventLocationController*>(stage)) island->ExitEventLocation();
    else Found(dynamic_cast<GameLevelControllerBase*>(stage), "way out of here").ExitLevel();
    Stage(driver);
}

void Design(Driver& driver, const Arguments& arguments) {
    if (Stage(driver).LevelType() != GameLevelType::Garden) Garden(driver, arguments);
    const std::string name = arguments.Get(0);
    GameWorldConfig design;
    ReadJson(design, Content::Current().Get(App::AssetType::LevelAsset, name), name);
    AppManager::instance->LoadGarden();
    AppManager::CurrentStage()->persistence->RemoveSave();
    Levels().Garden().SetWorld(std::move(design));
    Stage(driver);
}

// Two boards with the same things on the same cells have the same one.
std::string Fingerprint(const GameStageController& stage) {
    std::size_t sum = 0;
    for (const GameEntity* entity : stage.gameManager->contentLayer->GetEntities()) {
        const Cell cell = entity->description.InLayer() ? entity->GetCell() : Cell{};
        sum +=
            std::hash<std::string>()(fmt::format("{} {} {} {}", entity->id, entity->Type().ToString(), cell.x, cell.y));
    }
    return fmt::format("{} entities {:016x}", stage.gameManager->contentLayer->Count(), sum);
}

void Bustle(Driver& driver, const Arguments& arguments) {
    GameStageController& stage = Stage(driver);
    GameContentLayer& layer = *stage.gameManager->contentLayer;
    const TerrainLayer& terrain = *stage.gameManager->terrainLayer;
    for (int frames = arguments.Get<int>(0); frames > 0; --frames) {
        const Entities things = layer.GetEntities([&](const GameEntity& entity) {
            const EntityDescription& kind = entity.description;
            return kind.InLayer() && kind.category == EntityCategory::Item && !terrain.IsLocked(entity.GetCell());
        });
        GameEntity& old = *things.at(Random::Global().Range(0, static_cast<int>(things.size())));
        old.Remove();
        layer.Create(old.Type(), old.GetCell());
        stage.Save(SaveRequestType::Game);
        driver.Print("{}", Fingerprint(stage));
        driver.program.Advance(App::Program::virtualFrameTime);
    }
}

const DriverCommands commands{
    {"start", "gives consent and hurries through the loading screen until the stage runs; so do all commands of stages",
     [](Driver& driver, const Arguments&) { Stage(driver); }},
    {"stage", "prints the scene and the id of the stage",
     [](Driver& driver, const Arguments&) {
         const std::string id = Stage(driver).StageConfig()->id;
         driver.Print("{} {}", Scenes::Current().ActiveName(), id);
     }},
    {"garden", "enters the garden, also from the garden", Garden},
    {"level ID", "begins a level anew for free, and skips its greeting; \"level 5\" is short for level_5", Level},
    {"island [EVENT]", "enters the island of an event, or the first one", Island},
    {"win", "counts the level as won", Win},
    {"leave", "leaves the level or the island by its exit", Leave},
    {"design NAME", "begins the garden anew from another world file, such as restored", Design},
    {"fingerprint", "prints a sum of all things and their cells",
     [](Driver& driver, const Arguments&) { driver.Print("{}", Fingerprint(Stage(driver))); }},
    {"bustle FRAMES", "replaces a thing in every frame, asks for a save, and prints the fingerprint", Bustle},
    {"language NAME", "chooses the language, such as de",
     [](Driver&, const Arguments& arguments) {
         Found(AppManager::settingsManager, "application").UpdateLocalization(arguments.Get<Orvalib::Locale>(0));
     }},
};

}  // namespace
