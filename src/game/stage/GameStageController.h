#pragma once

#include <string>
#include <vector>

#include "framework/modules/BaseComponent.h"
#include "game/core/CameraState.h"
#include "game/data/StageUtils.h"
#include "game/stage/WorldPersistenceController.h"

namespace Game {

class BackgroundController;
class CameraController;
class EnvironmentView;
class GameManager;
class GameQuest;
class GameQuestController;
class IGameWorldSubController;
class InteractiveController;
struct GameStageConfig;
struct GameWorldConfig;
struct GameWorldState;

// The place where the player is: the garden, a level, the event island. There is one at a time, the root of its scene.
// It builds its world from the design or from the save, lets it run, and saves it when it is left.
class GameStageController : public Orvalib::BaseComponent, public StageUtils {
public:
    // The current stage, set from its creation on, even before it has a world. Null between stages and for a world
    // without a stage.
    static inline GameStageController* current = nullptr;

    // The design that the next level or island builds when it starts.
    static inline std::shared_ptr<GameStageConfig> ConfigToLoad;

    virtual GameLevelType LevelType() const = 0;
    virtual bool IsComplete() const { return false; }  // only a level can be
    virtual bool SupportsScenarios() const { return true; }
    // None until the world is being built.
    GameStageConfig* StageConfig() const { return stageConfig; }
    const std::string& SessionId() const { return sessionId; }  // of this visit
    UnixMoment CreationTimestamp() const { return creationTimestamp; }
    std::int64_t Lifetime() const;  // milliseconds

    // The running world, as it would be saved.
    GameWorldState GetState();
    void Save(SaveRequestType type) { persistence->Save(type); }
    // Saves the world and ends it. The application does this before it loads another stage.
    void ExitWorld();

    // The player wants to leave, by the back key or the HUD's button. The garden has no way out.
    virtual void RunWorldExitCommand() {}

    // Asserts that the world as it was loaded is sound.
    void Validate() const;

    // The names of its save slot: now, and in earlier versions of the game.
    const std::string& PersistenceKey() const;
    virtual std::string BackwardCompatibilityPersistenceKey() const { return PersistenceKey(); }

    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    // The objects of the stage's scene.
    GameManager* gameManager = nullptr;
    CameraController* cameraController = nullptr;
    BackgroundController* backgroundController = nullptr;
    EnvironmentView* environment = nullptr;
    InteractiveController* interactives = nullptr;
    GameQuestController* quests = nullptr;  // none on a stage without quests
    WorldPersistenceController* persistence = nullptr;

protected:
    struct Plan {
        GameStageConfig* config = nullptr;
        bool reset = false;        // it begins anew, and an old save goes
        bool updateState = false;  // it begins from the design as UpdateState leaves it
    };
    // Returns what to build. The controllers of the world are ready by now, but empty.
    virtual Plan Prepare() = 0;
    // Called once the world runs, before the enter event is raised.
    virtual void StartUp();
    virtual void OnExitWorld();
    virtual void OnQuestComplete(GameQuest&) {}

    // Gives every quest of the stage's design this reward, except those of the main chain.
    static void HardcodeQuestsReward(GameStageConfig& config, std::string_view rewardRule);
    static constexpr std::string_view starRewardRule = "(Star_0:93, PurpleStar_0:7)";

    // A stage that is not playable starts and is entered, but builds no world.
    virtual bool Playable() const { return true; }
    virtual bool IsPersistenceSavingEnabled() const { return true; }
    virtual void UpdateState(GameWorldState&) {}

    // Whether changes of the world's design are merged into the save. True for the player's own worlds; a level resumes
    // as saved.
    virtual bool FollowsDesign() const { return false; }
    // Whether unused bundles may be closed, which happens only in the garden.
    virtual bool IsGarbageCollectionOn() const { return false; }

    bool resumed = false;  // the world came from a save

    // Whether the back key runs the exit command. The press ends here either way.
    bool backButtonEnabled = true;

private:
    friend class StageUtils;

    // Others save through StageUtils, by one name.
    using StageUtils::SaveWorld, StageUtils::SaveWorldAlways;

    Routine Init();
    void BuildWorld(const Plan& plan);
    void LoadWorld(GameWorldState state, const GameWorldConfig& design);
    void FitScreen();

    std::vector<IGameWorldSubController*> controllers;
    Subscriptions whileActive;
    GameStageConfig* stageConfig = nullptr;
    std::string sessionId;
    UnixMoment creationTimestamp;
    ScreenFit screenFit;
    bool worldIsActive = false;
};

}  // namespace Game
