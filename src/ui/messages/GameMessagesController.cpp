#include "ui/messages/GameMessagesController.h"

#include "app/AppManager.h"
#include "app/profile/ProfileManager.h"
#include "economy/wallet/CurrencyManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/ScopeExit.h"
#include "engine/scene/Template.h"
#include "framework/GameConfig.h"
#include "framework/utils/EnumTools.h"
#include "game/camera/CameraController.h"
#include "game/core/GameEntity.h"
#include "game/core/GameManager.h"
#include "game/core/GameYield.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFilter.h"
#include "game/data/stages/GameLevelConfig.h"
#include "game/views/sound/SoundManager.h"
#include "game/worlds/GameStageController.h"
#include "ui/messages/GameMessageView.h"

using App::AppManager;
using namespace Game;

namespace UI {

COMPONENT(GameMessagesController)

void GameMessagesController::Subscribe() {
    whileEnabled += GameManager::current->terrainLayer->AllHealedEvent.Subscribe([this] {
        ShowMessage(Message::HealedEverything);
        SoundManager::playSfx(Sfx::ui_allTerrain_healed);
    });
    PlayQueueIfIdle();
}

void GameMessagesController::OnEntityDiscovered(const GameEntity& entity) {
    if (!EntityFilter::EggsBasketSecondGrade().CheckEntity(entity)) return;
    GameStageController::CurrentCamera()->MoveTo(entity.WorldPosition());
    ShowMessage(Message::KeeperNewGradeReached);
}

void GameMessagesController::ShowMessage(Message type, std::string localizationId) {
    queue.push_back({type, std::move(localizationId)});
    PlayQueueIfIdle();
}

void GameMessagesController::PlayQueueIfIdle() {
    if (!playing && IsActiveInTree()) playing = StartRoutine(PlayQueue());
}

Routine GameMessagesController::PlayQueue() {
    while (!queue.empty()) {
        MessageTask task = std::move(queue.front());
        queue.pop_front();
        if (factory.Contains(task.message)) co_await Play(std::move(task));
        else LogError("There is no view for the game message {}", Orvalib::EnumTools::NameOf(task.message));
    }
}

Routine GameMessagesController::Play(MessageTask task) {
    const Ref<GameMessageView> view =
        &Template::Get(factory[task.message].Text()).Instantiate<GameMessageView>(Object());
    const ScopeExit remove([view] {
        if (view) view->Object().Destroy();
    });
    if (!task.customLabel.empty()) view->SetCustomLabel(task.customLabel);
    co_await GameYield::WaitFor([view] { return view->IsComplete(); });
    MessageShownEvent.Raise(task.message);
}

}  // namespace UI
