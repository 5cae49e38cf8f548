#include "scenarios/actions/ContextActions.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "engine/core/ScopeExit.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/views/marks/ArrowPointersController.h"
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

Routine LeadAction::Execute(GameScenarioContext* context) const {
    const Ref pointers = context->manager.arrowsController;
    const auto isPossible = [&](const Deed& deed, bool hasArrows = false) {
        const EntityFilter filter = EntityFilter::Create(deed.entityFilter);
        const Entities things = context->manager.contentLayer->GetEntities([&](const GameEntity& thing) {
            return filter.CheckEntity(thing) && !context->manager.gameFieldController->IsEntityLocked(thing) &&
                   !context->manager.storehouseController->IsEntityBusy(thing) &&
                   !pointers->IsInVain(thing, deed.arrowType) && (!hasArrows || pointers->IsEntityBusy(thing));
        });
        return std::ssize(things) >= std::min(3, pointers->GetMaxEntitiesForTooltipArrows(deed.arrowType));
    };
    const auto hide = [&] {
        for (const Deed& deed : deeds)
            if (pointers) pointers->HideArrows(deed.arrowType, context);
    };
    hide();  // what a save or an earlier step has left
    const ScopeExit end(hide);
    for (const Deed* shown = nullptr;; co_await NextFrame()) {
        const auto found = std::ranges::find_if(deeds, isPossible);
        const Deed* next = found == deeds.end() ? nullptr : &*found;
        // A thing that another's arrow has left gets one of these only from a new start.
        if (std::exchange(shown, next) == next && (!next || isPossible(*next, true))) continue;
        hide();
        if (next) pointers->ShowArrows({next->arrowType, EntityFilter::Create(next->entityFilter)}, context);
    }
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
