/*
 * Ties a stage's interface to its world: on creation it registers itself as the current one and
 * passes the stage's hidden views to the HUD as a filter, and then the world's enter and exit
 * events switch the content.
 */
#include "ui/hud/BaseGameUI.h"

#include "engine/core/ComponentClass.h"
#include "game/stage/GameStageController.h"
#include "ui/messages/GameMessagesController.h"

using Game::GameStageController;

namespace UI {

COMPONENT(BaseGameUI)

void BaseGameUI::OnCreated() {
    current = this;
    messagesController = Object().FirstInTree<GameMessagesController>(SceneObject::Inactive::Include);
    HudViewId shown = HudViewId::Any;
    // Clears one flag per hidden view from a mask with all bits set, so an empty list leaves Any,
    // which restricts nothing.
    for (const HudViewId id : hiddenViews) shown = shown & ~id;
    hud->SetFilter(shown, this);

    untilDestroyed +=
        GameStageController::WorldEnterEvent.Subscribe([this](GameStageController&) { content->SetActive(true); });
    untilDestroyed +=
        GameStageController::WorldExitEvent.Subscribe([this](GameStageController&) { content->SetActive(false); });
}

void BaseGameUI::ShowMessage(GameMessage message, std::string customLabel) {
    messagesController->ShowMessage(message, std::move(customLabel));
}

bool BaseGameUI::IsMessageShown() const { return messagesController->IsShown(); }

}  // namespace UI
