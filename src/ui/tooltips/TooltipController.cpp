#include "ui/tooltips/TooltipController.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/PointerRouter.h"
#include "ui/tools/RectTools.h"

namespace UI {

COMPONENT(TooltipView)
COMPONENT(TooltipController)

void TooltipView::SetData(const TooltipContent& data) {
    title->SetText(data.title);
    text->SetText(data.text);
}

void TooltipView::UpdatePosition(RectTransform& dock) {
    dock.Place();
    RectTransform::Require(Object()).Place();
    Object().SetPosition(dock.Object().Position());
    RectTools::KeepOnScreen(*content, padding);
}

void TooltipController::OnCreated() {
    current = this;
    pool.container = &Object();
    untilDestroyed += PointerRouter::Current().PressEvent.Subscribe([this](const SceneObject*) {
        for (const auto [target, view] : map) pool[bubble.Text()].ToPool(view->Object());
        map.Clear();
    });
}

void TooltipController::ShowTooltip(const TooltipContent& content, const ITooltipTarget& target) {
    Ref<TooltipView>& view = map[&target];
    if (!view) view = &pool.Take<TooltipView>(bubble.Text(), Object());
    view->SetData(content);
    view->UpdatePosition(target.Dock());
}

}  // namespace UI
