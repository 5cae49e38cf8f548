#include "engine/core/ComponentClass.h"
#include "game/camera/CameraController.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/quests/GameQuestController.h"
#include "game/views/effects/FxController.h"
#include "game/views/sound/SoundManager.h"

namespace Game {
namespace {

// Beside the quest controller: lets the player see and hear a reward arrive.
class QuestFeedback : public Component {
public:
    void OnCreated() override {
        GameQuestController& quests = *Object().Get<GameQuestController>();
        untilDestroyed += quests.RewardsSpawnedEvent.Subscribe(ShowRewards);
        untilDestroyed += quests.QuestRewardReceivedEvent.Subscribe(
            [](GameQuest&) { SoundManager::playSfx(Sfx::ui_quest_complete); });
    }

private:
    static void ShowRewards(const Entities& rewards, Cell cell) {
        const GameManager& world = *GameManager::current;
        SoundManager::playSfx(Sfx::sfx_star_drop);
        world.fxController->ShowFx(GameFxType::appearance_epic, rewards);
        if (GameStageController::CurrentLevelType() == GameLevelType::Garden)
            GameStageController::CurrentCamera()->MoveTo(
                world.isometricWorld->GridToGlobal(Vector3(cell.x, cell.y, 0)));
    }
};

COMPONENT(QuestFeedback)

}  // namespace
}  // namespace Game
