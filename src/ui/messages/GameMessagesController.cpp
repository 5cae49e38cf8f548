#include "ui/messages/GameMessagesController.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/ScopeExit.h"
#include "engine/scene/Template.h"
#include "framework/utils/EnumTools.h"
#include "game/core/GameYield.h"
#include "ui/messages/GameMessageView.h"

namespace UI {

COMPONENT(GameMessagesController)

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
    co_await Game::GameYield::WaitFor([view] { return view->IsComplete(); });
    MessageShownEvent.Raise(task.message);
}

}  // namespace UI
