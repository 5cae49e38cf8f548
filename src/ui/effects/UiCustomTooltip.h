#pragma once

#include "framework/assets/BaseAssetComponent.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/features/UiEntityView.h"

namespace UI {

// A bubble on the upper edge of a button, with the picture of what waits behind it.
class UiCustomTooltip : public Orvalib::BaseAssetComponent {
public:
    Ref<UiEntityView> entityView;
    OrderedMap<UiCustomTooltipView, Ref<SceneObject>> views;  // the background of each type but `none`
    FIELDS(UiCustomTooltip, entityView, views)

    void SetData(const UiCustomTooltipData& data);

    void OnEnabled() override;
    void OnDisabled() override;
};

// Keeps the requests for one element's bubble, and shows that of the owner who came last.
class UiCustomTooltipDrawer {
public:
    explicit UiCustomTooltipDrawer(SceneObject* container);

    // Whether any bubble is to be seen. Hints hold back their own arrows meanwhile.
    static bool IsAnyTooltipVisible();

    void Show(const UiCustomTooltipData& data, Owner responsible);
    void Hide(Owner responsible);
    void SetVisible(bool visible);
    bool IsTooltipVisible() const { return isVisible && tooltip; }

private:
    struct Latest {
        UiCustomTooltipData operator()(const UiCustomTooltipData&, const UiCustomTooltipData& later) const {
            return later;
        }
    };

    void Update();

    Ref<SceneObject> container;
    Ref<UiCustomTooltip> tooltip;
    OwnerMap<UiCustomTooltipData, Latest> requests;
    bool isVisible = true;
};

}  // namespace UI
