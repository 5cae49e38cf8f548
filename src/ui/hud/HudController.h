#pragma once

#include <functional>

#include "framework/modules/BaseComponent.h"
#include "ui/hud/BaseHudView.h"
#include "ui/hud/HudViewFilters.h"

namespace UI {

class BaseDialog;
class CurrencyStorageView;
class HudOnScreenController;
class SlideVisibilityBehavior;

// The buttons, counters and widgets around the board: every BaseHudView below its object. It shows those that all
// filters allow, and puts an arrow on those that anybody asks for. While a dialog is open, the dialog decides instead,
// and the other views slide off the screen. What is asked before its first frame takes effect then.
class HudController : public Orvalib::BaseComponent {
public:
    Ref<RectTransform> freeOfButtons;  // the part of the screen that no row of buttons or counters covers
    FIELDS(HudController, freeOfButtons)

    // An owner has one filter and one mask of arrows; a second replaces the first.
    void SetFilter(HudViewId filter, Owner responsible);
    void ClearFilter(Owner responsible);
    void ShowArrow(HudViewId filter, Owner responsible, App::ArrowType arrowType);
    void RemoveArrow(Owner responsible);
    bool HasArrows() const { return !arrows.IsEmpty(); }

    // Whether the filters show the view, even if a dialog hides it now.
    bool IsVisible(HudViewId viewId) const { return Includes(filters.VisibleViewsId(), viewId); }

    void ForeachElement(HudViewId filter, const std::function<void(BaseHudView&)>& handler);
    // The views with exactly this id.
    std::vector<BaseHudView*> GetHudViews(HudViewId id);
    std::vector<IUiViewEffect*> GetViewEffects(HudViewId id);
    // Both belong to the first view with this id. None when there is no such view.
    CurrencyStorageView* GetStorageView(HudViewId id);
    SlideVisibilityBehavior* GetBehaviour(HudViewId id);

    // Shows the `required` views, and those of the `allowed` that the filters show.
    void SetOnScreen(HudViewId required, HudViewId allowed, bool instantly);
    void DisableOnScreenMode(bool instantly, bool appearAnimation);

    void OnStart() override;

private:
    const std::vector<Ref<BaseHudView>>& Views();
    void UpdateVisibility(bool animated);
    void UpdateArrows();
    void MakeRoomFor(const BaseDialog& dialog);
    void SetEffectsVisible(bool visible);
    Routine LeaveOnScreenMode(bool instantly, bool appearAnimation);

    struct Arrows {
        HudViewId on{};
        App::ArrowType type{};
    };

    std::vector<Ref<BaseHudView>> views;
    HudViewFilters filters;
    OrderedMap<Owner, Arrows> arrows;
    bool filtersEnabled = true;  // false while a dialog decides
    bool started = false;
    Ref<HudOnScreenController> onScreenController;
    RoutineRef leaving;
};

}  // namespace UI
