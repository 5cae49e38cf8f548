#pragma once

#include "scenarios/Steps.h"

// Steps that shape what the player sees and may do. Most are one call of the context, so their effect is saved, comes
// back after a restart, and goes when the scenario completes.
namespace App {

// ---- The HUD ----

struct SetHudFilter {
    UI::HudViewId filter = UI::HudViewId::None;
    FIELDS(SetHudFilter, filter)
    void Execute(GameScenarioContext* context) const { context->SetHudFilter(filter); }
};

struct ShowHud {
    UI::HudViewId filter = UI::HudViewId::None;
    FIELDS(ShowHud, filter)
    void Execute(GameScenarioContext* context) const { context->SetHudFilter(context->state.HudFilter | filter); }
};

struct HideHud {
    UI::HudViewId filter = UI::HudViewId::None;
    FIELDS(HideHud, filter)
    void Execute(GameScenarioContext* context) const { context->SetHudFilter(context->state.HudFilter & ~filter); }
};

struct ShowHudArrow {
    UI::HudViewId filter = UI::HudViewId::None;
    ArrowType arrowType = ArrowType::HudArrow;
    FIELDS(ShowHudArrow, filter, arrowType)
    void Execute(GameScenarioContext* context) const { context->ShowArrow(filter, arrowType); }
};

struct HideHudArrow {
    void Execute(GameScenarioContext* context) const { context->RemoveArrow(); }
};

struct ShowHudTooltipAction {
    UI::HudViewId element = UI::HudViewId::None;
    Game::EntityType content;
    UI::UiCustomTooltipView viewType = UI::UiCustomTooltipView::none;
    FIELDS(ShowHudTooltipAction, element, content, viewType)
    void Execute(GameScenarioContext* context) const { context->ShowHudTooltip(element, {content, viewType}); }
};

struct HideHudTooltipAction {
    void Execute(GameScenarioContext* context) const { context->HideHudTooltip(); }
};

// Both take a frame.
struct HudAttentionAction {
    UI::HudViewId hudViewId = UI::HudViewId::None;
    FIELDS(HudAttentionAction, hudViewId)
    Routine Execute(GameScenarioContext* context) const;
};

struct HudSplashAction {
    UI::HudViewId hudViewId = UI::HudViewId::None;
    FIELDS(HudSplashAction, hudViewId)
    Routine Execute(GameScenarioContext* context) const;
};

struct ShowScreenLockerAction {
    UI::HudViewId hudFilter = UI::HudViewId::None;  // what stays usable
    FIELDS(ShowScreenLockerAction, hudFilter)
    void Execute(GameScenarioContext* context) const { context->SetScreenLocker(true, hudFilter); }
};

struct HideScreenLockerAction {
    void Execute(GameScenarioContext* context) const { context->SetScreenLocker(false, UI::HudViewId::None); }
};

struct CloseDialogAction {
    void Execute(GameScenarioContext*) const;
};

// ---- Arrows and bubbles on the board ----

struct ShowArrowsAction {
    Game::GameArrowType arrowType = Game::GameArrowType::tap;
    std::string entityFilter;
    int maxEntities = 0;  // 0: no limit
    bool showOnDryLand = false;
    float delay = 0;
    FIELDS(ShowArrowsAction, arrowType, entityFilter, maxEntities, showOnDryLand, delay)
    void Execute(GameScenarioContext* context) const;
};

struct HideArrowsAction {
    void Execute(GameScenarioContext* context) const { context->HideArrows(); }
};

// Shows arrows while its steps run. It skips them if there is nothing to point at.
struct ShowArrowsWithConditionAwaiterAction {
    ShowArrowsAction arrows;
    Steps actions;
    FIELDS(ShowArrowsWithConditionAwaiterAction, arrows)
    Routine Execute(GameScenarioContext* context) const;
};

// Whatever changes on the board, a hand shows the first of these deeds that leads to something. It never ends by
// itself.
struct LeadAction {
    struct Deed {
        Game::GameArrowType arrowType = Game::GameArrowType::tap;
        std::string entityFilter;
        FIELDS(Deed, arrowType, entityFilter)
    };
    std::vector<Deed> deeds;
    FIELDS(LeadAction, deeds)
    Routine Execute(GameScenarioContext* context) const;
};

struct ShowGameBubbleAction {
    std::string entityFilter;
    Orvalib::LocalizationKey message;
    FIELDS(ShowGameBubbleAction, entityFilter, message)
    void Execute(GameScenarioContext* context) const;
};

struct HideGameBubbleAction {
    void Execute(GameScenarioContext* context) const { context->HideBubble(); }
};

// ---- Controllers ----

struct LockAllControllersAction {
    void Execute(GameScenarioContext* context) const { context->SetControllersWhiteList(Game::GameControllerId::None); }
};

struct EnableControllersAction {
    Game::GameControllerId list = Game::GameControllerId::None;
    FIELDS(EnableControllersAction, list)
    void Execute(GameScenarioContext* context) const {
        context->SetControllersWhiteList(context->state.controllersWhiteList | list);
    }
};

struct DisableControllersAction {
    Game::GameControllerId list = Game::GameControllerId::None;
    FIELDS(DisableControllersAction, list)
    void Execute(GameScenarioContext* context) const {
        context->SetControllersWhiteList(context->state.controllersWhiteList & ~list);
    }
};

using ControllerFilters = OrderedMap<Game::GameControllerId, Game::EntityFilter>;

// The entities that one controller must leave alone.
ControllerFilters LockFor(Game::GameControllerId controller, std::string_view entityFilter);

struct FilterControllersAction {
    Game::GameControllerId whiteList = Game::GameControllerId::None;
    std::optional<ControllerFilters> filters;  // none: the earlier ones stay
    FIELDS(FilterControllersAction, whiteList, filters)
    void Execute(GameScenarioContext* context) const;
};

// Stops all controllers and the camera until the Unlock of the same name, or the end of the world. It is not saved.
struct LockEverythingAction {
    Symbol responsibleObject;
    FIELDS(LockEverythingAction, responsibleObject)
    Routine Execute(GameScenarioContext* context) const;
};

struct UnlockEverythingAction {
    Symbol responsibleObject;
    FIELDS(UnlockEverythingAction, responsibleObject)
    Routine Execute(GameScenarioContext* context) const;
};

struct SetHealPriorityAction {
    std::vector<Vector2Int> cells;
    FIELDS(SetHealPriorityAction, cells)
    void Execute(GameScenarioContext* context) const;
};

Game::Cells OnGround(const std::vector<Vector2Int>& cells);

struct LockEntityGeneratorAction {
    std::string generatorId;
    FIELDS(LockEntityGeneratorAction, generatorId)
    void Execute(GameScenarioContext* context) const { context->LockEntityGenerator(generatorId); }
};

// An empty id unlocks all that the scenario has locked.
struct UnlockEntityGeneratorAction {
    std::string generatorId;
    FIELDS(UnlockEntityGeneratorAction, generatorId)
    void Execute(GameScenarioContext* context) const { context->UnlockEntityGenerator(generatorId); }
};

// ---- Flags and milestones ----

struct SetFlagAction {
    std::string flagName;
    FIELDS(SetFlagAction, flagName)
    void Execute(GameScenarioContext* context) const { context->SetFlag(flagName); }
};

struct UnsetFlagAction {
    std::string flagName;
    FIELDS(UnsetFlagAction, flagName)
    void Execute(GameScenarioContext* context) const { context->RemoveFlag(flagName); }
};

struct SetStaticFlagAction {
    std::string flag;
    FIELDS(SetStaticFlagAction, flag)
    void Execute(GameScenarioContext* context) const { context->SetStaticFlag(flag); }
};

struct TriggerAction {
    std::string triggerName;
    FIELDS(TriggerAction, triggerName)
    void Execute(GameScenarioContext* context) const { context->Trigger(triggerName); }
};

struct CompleteTutorialAction {
    void Execute(GameScenarioContext*) const;
};

struct AnalyticsEventAction {
    Symbol message;
    FIELDS(AnalyticsEventAction, message)
    void Execute(GameScenarioContext*) const;
};

}  // namespace App
