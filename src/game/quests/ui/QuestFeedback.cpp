#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameManager.h"
#include "game/data/StageUtils.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/ui/NewQuestDialog.h"
#include "game/quests/ui/QuestHUDView.h"
#include "game/views/effects/FxController.h"
#include "game/views/sound/SoundManager.h"
#include "ui/dialogs/DialogManager.h"

namespace Game {
namespace {

// Beside the quest controller: lets the player see and hear a reward arrive, and presents the next quest.
class QuestFeedback : public Component {
public:
    void OnCreated() override {
        GameQuestController& quests = *Object().Get<GameQuestController>();
        untilDestroyed += quests.RewardsSpawnedEvent.Subscribe(ShowRewards);
        untilDestroyed += quests.QuestRewardReceivedEvent.Subscribe(
            [](GameQuest&) { SoundManager::playSfx(Sfx::ui_quest_complete); });
        untilDestroyed += quests.PresentQuestEvent.Subscribe(Present);
    }

private:
    static void Present(GameQuest& quest) {
        const QuestHUDView* hud = QuestHUDView::Current();
        if (hud && hud->TooltipPointerHandler().HasShown(quest)) return;  // the player has just read it there
        App::AppManager::dialogManager->ShowDialog<NewQuestDialog>({&quest}, UI::Queued);
    }
    static void ShowRewards(const EntityTypeList&, const SpawnResult& spawned) {
        const GameManager& world = *GameManager::current;
        SoundManager::playSfx(Sfx::sfx_star_drop);
        world.fxController->ShowFx(GameFxType::appearance_epic, spawned.result);
        if (StageUtils::IsGarden()) StageUtils::CurrentCamera()->Show(spawned.source);
    }
};

COMPONENT(QuestFeedback)

}  // namespace
}  // namespace Game
