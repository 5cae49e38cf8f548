#pragma once

#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "framework/modules/BaseComponent.h"
#include "game/data/GameLevelType.h"
#include "game/worlds/WorldPersistenceController.h"

namespace Game {

class BackgroundController;
class CameraController;
class EnvironmentView;
class GameManager;
struct GameStageConfig;
struct GameWorldState;

// Keeps a part of the world's state beside the GameManager, on the object of the stage: the quests, for one.
class IGameWorldSubController {
public:
    virtual void Init(GameStageConfig& config) = 0;
    virtual void LoadFrom(const GameWorldState& state) = 0;
    virtual void Play() = 0;
    virtual void SaveInto(GameWorldState& state) = 0;

protected:
    ~IGameWorldSubController() = default;
};

// The place where the player is: the garden, a level, the event island. There is one at a time, the root of its scene.
// It builds its world from the design or from the save, lets it run, and saves it when it is left.
class GameStageController : public Orvalib::BaseComponent {
public:
    // From its creation on, before it has a world. None between two stages, and for a world that runs by itself.
    static inline GameStageController* current = nullptr;
    static bool IsWorldActive() { return current && current->worldIsActive; }
    // None without a stage.
    static GameLevelType CurrentLevelType() { return current ? current->LevelType() : GameLevelType::None; }

    static inline Event<GameStageController&> WorldEnterEvent;  // the world is built and runs
    static inline Event<GameStageController&> WorldExitEvent;   // it is still whole

    virtual GameLevelType LevelType() const = 0;
    // None until the world is being built.
    GameStageConfig* StageConfig() const { return stageConfig; }
    const std::string& SessionId() const { return sessionId; }  // of this visit
    std::int64_t CreationTimestamp() const { return creationTimestamp; }
    std::int64_t Lifetime() const;  // milliseconds

    // The running world, as it would be saved.
    GameWorldState GetState();
    void Save(SaveRequestType type) { persistence->Save(type); }
    // Saves the world and ends it. The application does this before it loads another stage.
    void ExitWorld();

    // The names of its save slot: now, and in earlier versions of the game.
    const std::string& PersistenceKey() const;
    virtual std::string BackwardCompatibilityPersistenceKey() const { return PersistenceKey(); }

    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    // The parts of its scene.
    GameManager* gameManager = nullptr;
    CameraController* cameraController = nullptr;
    BackgroundController* backgroundController = nullptr;
    EnvironmentView* environment = nullptr;
    WorldPersistenceController* persistence = nullptr;

private:
    GameStageConfig* stageConfig = nullptr;
    std::string sessionId;
    std::int64_t creationTimestamp = 0;
    bool worldIsActive = false;
};

}  // namespace Game
