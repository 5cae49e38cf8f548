#include "editor/stage/LevelEditorController.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "editor/stage/LevelEditorWorldValidator.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/data/Text.h"
#include "engine/input/Input.h"
#include "game/camera/CameraController.h"
#include "game/core/GameManager.h"
#include "game/core/board/MistLayer.h"
#include "game/core/board/TerrainLayer.h"
#include "game/designs/LevelFactory.h"
#include "game/land/storage/StorehouseController.h"
#include "game/quests/InteractiveController.h"
#include "game/stage/BackgroundController.h"
#include "game/stage/EnvironmentView.h"

using namespace Game;
using namespace Orvalib;

namespace Editor {
namespace {

// What a design says about an entity. The rest of its components are rolled and timed when a player's world begins.
void WriteDesignOf(const GameEntity& entity, GameWorldState& state) {
    EntitiesState& entities = state.entities;
    entities.position.SetState(entity.id, entity.isometric);
    entities.layerInteraction.SetState(entity.id, entity.layerInteraction);
    if (const auto* storehouse = entity.Get<Storehouse>(); storehouse && !storehouse->contentFormulaOverrides.IsEmpty())
        entities.storage.map[entity.id].contentFormulaOverrides = storehouse->contentFormulaOverrides;

    const auto* mist = entity.Get<MistGenerator>();
    if (!mist) return;
    MistGenerator& written = entities.mist.SetState(entity.id, mist);
    written.iconOffset = {};
    written.missingProduct = false;
    // A save keeps the revival of only those territories that its design lists.
    if (!mist->territory.empty() &&
        std::ranges::count(state.territories, mist->territory, &GameWorldState::TerritoryState::name) == 0)
        state.territories.push_back({mist->territory});
}

// Whatever else the file said about the entities that are still there stays as it was.
void KeepOtherComponents(const EntitiesState& loaded, GameWorldState& state) {
    EntitiesState& entities = state.entities;
    const IGameSystemState* edited[] = {&entities.position, &entities.layerInteraction, &entities.storage,
                                        &entities.mist};
    for (IGameSystemState* target : entities.States()) {
        if (std::ranges::count(edited, target) > 0) continue;
        const IGameSystemState& source = *loaded.Find(target->ComponentType());
        for (const std::string& id : source.Ids())
            if (state.layer.map.Contains(id)) target->SetState(id, source.GetState(id));
    }
    entities.unknown = loaded.unknown;
}

}  // namespace

COMPONENT(LevelEditorController)

LevelEditorController& LevelEditorController::Current() {
    auto* editor = dynamic_cast<LevelEditorController*>(current);
    if (!editor) throw std::logic_error("The editor is not open");
    return *editor;
}

GameStageController::Plan LevelEditorController::Prepare() {
    stage.id = "0";
    stage.SetWorld({});
    gameManager->contentLayer->loadsEverything = true;
    cameraController->SetBoundsEnabled(false);
    backgroundController->SetBackground(LevelType());
    untilDestroyed += Frame::Current().QuitEvent.Subscribe([this] {
        if (isDirty) Save();
    });
    LogIn();
    return {&stage};
}

void LevelEditorController::OnUpdate() {
    const Vector2 axes = Input::Current().Axes();
    if (axes == Vector2() || Input::Current().IsHeld(Key::Control)) return;
    const float step = velocity * cameraController->Zoom() / 10;
    cameraController->SetPosition(cameraController->Position() + Vector3(axes * step, 0));
}

void LevelEditorController::ImportWorld(GameWorldConfig imported) {
    UpdateLevelId();
    WorldUnloadEvent.Raise();
    isRepaired = Repair(imported);
    if (isRepaired)
        trouble = "Parts of this world cannot be shown; the log names them. They stay in the file until you save.";
    Draw(std::move(imported));
    isDirty = false;
    noTargetFile.reset();
    WorldImportEvent.Raise();
    history.Clear();
    history.FixMemento();
    pushedWorld = FilePushed() ? history.CurrentMemento().state.world : nullptr;
}

bool LevelEditorController::Repair(GameWorldConfig& damaged) {
    const std::size_t parts = damaged.environment.parts.size();
    const bool lacksParts = EnvironmentView::TryFixState(damaged.environment);
    if (lacksParts)
        LogError("{} environment parts are unknown and will be removed from the world",
                 parts - damaged.environment.parts.size());
    return LevelEditorWorldValidator::ValidateAndFixWorld(damaged) || lacksParts;
}

void LevelEditorController::ReplaceWorld(GameWorldConfig other, std::string about) {
    if (Repair(other)) about = "Parts of this world cannot be shown; the log names them. " + about;
    Draw(std::move(other));
    OnChange(std::move(about));
}

void LevelEditorController::Draw(GameWorldConfig drawn) {
    BeforeWorldDrawEvent.Raise();
    world = std::move(drawn);
    note.clear();
    cameraState = world.initialState.camera;
    gameManager->mistLayer->SetMistVisible(false);
    interactives->LoadFrom(world.initialState);
    gameManager->LoadFrom(std::exchange(world.initialState, {}));
    world.initialState.camera = cameraState;
    environment->ApplyState(world.environment);
    gameManager->storehouseController->RemoveStorages();  // no change of the design: the packer fills them
    isWorldLoaded = true;
    WorldDrawEvent.Raise();
}

// Not the state that a running stage saves: its time stamp and its rolled components would be a part of the design.
GameWorldState LevelEditorController::ReadBoard() const {
    const GameWorldState& loaded = gameManager->LoadedState();
    GameWorldState state;
    state.camera = cameraState;
    state.terrain = gameManager->terrainLayer->GetState();
    state.layer = gameManager->contentLayer->GetState();
    state.territories = loaded.territories;
    state.unknown = loaded.unknown;
    for (const GameEntity* entity : gameManager->contentLayer->GetEntities()) WriteDesignOf(*entity, state);
    KeepOtherComponents(loaded.entities, state);
    interactives->SaveInto(state);
    for (const auto [id, record] : state.interactives.map)
        if (!state.layer.map.Contains(id)) state.interactives.map.Remove(id);
    return state;
}

GameWorldConfig LevelEditorController::GetCurrentWorldCopy() const {
    return {world.bounds, environment->GetState(), ReadBoard(), world.mainQuest, world.quests, world.unknown};
}

GameWorldMemento LevelEditorController::CreateMemento() const {
    return {{std::make_shared<const GameWorldConfig>(GetCurrentWorldCopy()), note}};
}

void LevelEditorController::SetMemento(const GameWorldMemento& memento) {
    GameWorldConfig copy;
    Copy(copy, *memento.state.world);
    Draw(std::move(copy));
    note = memento.state.note;
    SetDirty();
}

// The change lies on the disk at once, in case the program dies before it is saved.
void LevelEditorController::SetDirty() {
    isDirty = true;
    if (!currentFileInfo) return;
    currentFileInfo->changed = true;
    try {
        LocalCopies::Keep({*currentFileInfo, GetCurrentWorldCopy(), true});
    } catch (const std::system_error& error) {
        trouble = fmt::format("The last change is not on the disk: {}", error.what());
    }
    // An undo may have brought back what the branch has.
    currentFileInfo->changed = history.CurrentMemento().state.world != pushedWorld;
}

void LevelEditorController::OnChange(std::string newNote) {
    note = std::move(newNote);
    world.initialState.camera = cameraState;
    history.FixMemento();
    SetDirty();
}

void LevelEditorController::UpdateLevelId() {
    const std::string name = currentFileInfo ? std::filesystem::path(currentFileInfo->path).stem() : "";
    if (!name.empty()) stage.id = ToLower(ReplaceAll(name, " ", "_"));
}

// The editor comes back to its local file, so that must hold everything. Quests that the file lacks come from the
// game's own level of this name, as they do when the file is packed.
void LevelEditorController::TestLevel() {
    Save();
    UpdateLevelId();
    const auto tested = std::make_shared<GameLevelConfig>();
    tested->id = stage.id;
    GameWorldConfig design = GetCurrentWorldCopy();
    const GameStageConfig* shipped = App::ResourcesProvider::LevelFactory->TryGetStage(stage.id);
    if (const GameWorldConfig* packed = shipped ? shipped->World() : nullptr) {
        if (design.mainQuest.quests.empty()) design.mainQuest = packed->mainQuest;
        if (design.quests.empty()) design.quests = packed->quests;
    }
    tested->SetWorld(std::move(design));
    App::AppManager::instance->LoadEditorLevel(tested);
}

}  // namespace Editor
