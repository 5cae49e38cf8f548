#pragma once

#include "engine/scene/Pool.h"
#include "engine/ui/Label.h"

namespace UI {

struct TooltipContent {
    std::string title, text;
};

// Something under which a bubble can be docked.
class ITooltipTarget {
public:
    virtual RectTransform& Dock() const = 0;

protected:
    ~ITooltipTarget() = default;
};

// A bubble with a title and a text. Its tail points at the dock, and its body stays on the screen.
class TooltipView : public Component {
public:
    Ref<RectTransform> content;
    Ref<Label> title, text;
    float padding = 10;  // to the edge of the screen
    FIELDS(TooltipView, content, title, text, padding)

    void SetData(const TooltipContent& data);
    void UpdatePosition(RectTransform& dock);
};

// The docked bubbles of a stage, one for each target. The next touch closes them all. (Game::TooltipController picks
// the hints for an idle player.)
class TooltipController : public Component {
public:
    static inline Ref<TooltipController> current;

    TemplateName bubble;
    FIELDS(TooltipController, bubble)

    void ShowTooltip(const TooltipContent& content, const ITooltipTarget& target);

    void OnCreated() override;

private:
    PoolsMap pool;
    OrderedMap<const ITooltipTarget*, Ref<TooltipView>> map;
};

}  // namespace UI
