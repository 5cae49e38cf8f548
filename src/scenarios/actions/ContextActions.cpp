#include "scenarios/actions/ContextActions.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/hud/HudController.h"

using namespace Game;

namespace App {
namespace {

// A symbol's text lives as long as the program, and is the same object for the same name.
Owner OwnerNamed(Symbol name) { return &name.Text(); }

}  // namespace

Routine HudAttentionAction::Execute(GameScenarioContext* context) const {
    for (UI::IUiViewEffect* effect : context->hud.GetViewEffects(hudViewId)) effect->PlayAttention();
    co_await NextFrame();
}

Routine HudSplashAction::Execute(GameScenarioContext* context) const {
    for (UI::IUiViewEffect* effect : context->hud.GetViewEffects(hudViewId)) effect->PlaySplash();
    co_await NextFrame();
}

void CloseDialogAction::Execute(GameScenarioContext*) const { AppManager::dialogManager->HideAll(); }

void ShowArrowsAction::Execute(GameScenarioContext* context) const {
    context->ShowArrows({arrowType, EntityFilter::Create(entityFilter), showOnDryLand, delay, maxEntities});
}

Routine ShowArrowsWithConditionAwaiterAction::Execute(GameScenarioContext* context) const {
    arrows.Execute(context);
    co_await NextFrame();
    if (!context->HasArrows(arrows.arrowType)) co_return;
    for (const auto& step : actions) co_await step->ExecuteForAtLeastAFrame(context);
    context->HideArrows();
}

void ShowGameBubbleAction::Execute(GameScenarioContext* context) const {
    context->ShowBubble(EntityFilter::Create(entityFilter), message);
}

ControllerFilters LockFor(GameControllerId controller, std::string_view entityFilter) {
    ControllerFilters filters;
    filters[controller] = EntityFilter::Create(entityFilter);
    return filters;
}

void FilterControllersAction::Execute(GameScenarioContext* context) const {
    context->SetControllersWhiteList(whiteList);
    if (!filters) return;
    context->RemoveEntityFilters();
    for (const auto [controller, filter] : *filters) context->SetEntityFilter(controller, filter);
}

Routine LockEverythingAction::Execute(GameScenarioContext* context) const {
    context->manager.SetControllerWhiteList(GameControllerId::None, OwnerNamed(responsibleObject));
    context->manager.gameScenarioController->SetFlag(OwnerNamed(responsibleObject), WorldFlag::CameraLock);
    co_await NextFrame();
}

Routine UnlockEverythingAction::Execute(GameScenarioContext* context) const {
    context->manager.RemoveControllerWhiteList(OwnerNamed(responsibleObject));
    context->manager.gameScenarioController->RemoveFlag(OwnerNamed(responsibleObject), WorldFlag::CameraLock);
    co_await NextFrame();
}

Cells OnGround(const std::vector<Vector2Int>& cells) {
    Cells ground;
    for (const Vector2Int cell : cells) ground.emplace_back(cell, 0);
    return ground;
}

void SetHealPriorityAction::Execute(GameScenarioContext* context) const {
    context->SetHealPriorityTarget(OnGround(cells));
}

void CompleteTutorialAction::Execute(GameScenarioContext*) const { AppManager::scenarios->CompleteTutorial(); }

void AnalyticsEventAction::Execute(GameScenarioContext*) const { PVAnalyticsEvent(message.Text()).Send(); }

}  // namespace App
