#include "engine/ui/ScrollView.h"

#include "engine/core/ComponentClass.h"

COMPONENT(ScrollView)

namespace {

constexpr float friction = 2.6f, springRate = 14, brakeBeyondEnd = 30;  // each per second
constexpr float restingSpeed = 4, slowestRun = 240;                     // units per second
constexpr float wheelStep = 120;

// The further it is pulled beyond its end, the less it follows.
float Stretched(float beyond, float viewSize) {
    return std::copysign(viewSize * (1 - 1 / (std::abs(beyond) * 0.55f / viewSize + 1)), beyond);
}

}  // namespace

RectTransform& ScrollView::Viewport() const { return RectTransform::Require(*content->Object().Parent()); }

Rect ScrollView::Range() const {
    const Vector2 view = Viewport().Size(), size = content->Size(), pivot = content->pivot;
    const Vector2 anchor = view * (content->anchors.min + (content->anchors.max - content->anchors.min) * pivot);
    const Vector2 lowerLeftShown = size * pivot - anchor + glm::max(view - size, 0.f) * pivot;
    return {lowerLeftShown - glm::max(size - view, 0.f), lowerLeftShown};
}

Vector2 ScrollView::NormalizedPosition() const {
    const Rect range = Range();
    const Vector2 position = content->anchoredPosition;
    return {InverseLerp(range.max.x, range.min.x, position.x), InverseLerp(range.max.y, range.min.y, position.y)};
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    content->RebuildLayout();
    const Rect range = Range();
    for (const int axis : {0, 1})
        if (Scrolls(axis)) content->anchoredPosition[axis] = Lerp(range.max[axis], range.min[axis], position[axis]);
    StopMovement();
}

Tween ScrollView::ScrollTo(Vector2 position, float seconds) {
    if (dragging) return {};
    StopMovement();
    // A screen that is turned meanwhile may exchange the axes, and the aim was meant for the old one.
    const auto scroll = [this](Vector2 to) {
        for (const int axis : {0, 1})
            if (Scrolls(axis)) content->anchoredPosition[axis] = to[axis];
    };
    return scrolling = Tween::To(*content, [this] { return content->anchoredPosition; }, scroll, position, seconds);
}

void ScrollView::StopMovement() {
    velocity = {};
    scrolling.Kill();
}

void ScrollView::OnLateUpdate() {
    if (!content) return;
    const auto seconds = static_cast<float>(clocks.realDelta);
    // Code may have moved it to items that it added in this frame.
    if (content->anchoredPosition != announced) content->RebuildLayout();
    KeepCornerShown();
    for (const int axis : {0, 1})
        if (Scrolls(axis) && !dragging) Glide(axis, seconds);
    ShowThumb();
    Announce(seconds);
}

// A finger decides some time before it comes down, so what runs past is not what it was aimed at.
void ScrollView::Announce(float seconds) {
    const float way = glm::distance(std::exchange(announced, content->anchoredPosition), content->anchoredPosition);
    if (way == 0) return;
    if (!dragging && way > slowestRun * seconds) HasChanged();
    ScrolledEvent.Raise(NormalizedPosition());
}

// The viewport has another size when the screen is turned, and may then scroll along the other axis. A list answers by
// resizing its content and choosing its place, so that comes first.
void ScrollView::KeepCornerShown() {
    const Vector2 size = Viewport().Size(), before = std::exchange(viewSize, size);
    const bool hasTurned = before != Vector2() && size != before;
    if (hasTurned) Viewport().RebuildLayout();
    const Rect range = Range();
    const Vector2 start(range.max.x, range.min.y);
    if (hasTurned && content->anchoredPosition == announced)
        content->anchoredPosition = glm::clamp(start + beyondCorner, range.min, range.max);
    beyondCorner = content->anchoredPosition - start;
}

void ScrollView::Glide(int axis, float seconds) {
    float& position = content->anchoredPosition[axis];
    float& speed = velocity[axis];
    const Rect range = Range();
    position += speed * seconds;
    const float inside = std::clamp(position, range.min[axis], range.max[axis]);
    const float beyond = (position - inside) * std::exp(-springRate * seconds);
    position = elastic && std::abs(beyond) > 0.1f ? inside + beyond : inside;
    speed *= std::exp(-(beyond == 0 ? friction : brakeBeyondEnd) * seconds);
    if (std::abs(speed) < restingSpeed) speed = 0;
}

void ScrollView::ShowThumb() {
    if (!thumb) return;
    const int axis = vertical;
    const float share = Clamp01(Viewport().Size()[axis] / std::max(1.f, content->Size()[axis]));
    thumb->anchors.min[axis] = NormalizedPosition()[axis] * (1 - share);
    thumb->anchors.max[axis] = thumb->anchors.min[axis] + share;
    if (thumb->Object().IsActive() != (share < 1)) thumb->Object().SetActive(share < 1);
}

void ScrollView::OnDisabled() {
    PointerHandler::OnDisabled();
    dragging = false;
    StopMovement();
}

bool ScrollView::OnDragStart(const Touch& touch) {
    const Vector2 way = glm::abs(touch.position - touch.start);
    if (!content || !IsInteractable() || !Scrolls(way.y > way.x)) return false;
    StopMovement();
    dragging = true;
    grabOffset = content->anchoredPosition - Viewport().LocalPoint(touch.start);
    DragBeginEvent.Raise();
    return true;
}

void ScrollView::OnDrag(const Touch& touch) {
    if (!content) return;
    const Vector2 wanted = grabOffset + Viewport().LocalPoint(touch.position);
    const Rect range = Range();
    const Vector2 inside = glm::clamp(wanted, range.min, range.max), view = glm::max(Viewport().Size(), 1.f);
    for (const int axis : {0, 1}) {
        if (!Scrolls(axis)) continue;
        const bool stretches = elastic && range.Size()[axis] > 0;
        content->anchoredPosition[axis] =
            inside[axis] + (stretches ? Stretched((wanted - inside)[axis], view[axis]) : 0);
    }
}

void ScrollView::OnDragStop(const Touch&, Vector2 pixelsPerSecond) {
    dragging = false;
    if (!content) return;
    velocity = Viewport().LocalPoint(pixelsPerSecond) - Viewport().LocalPoint({});
    for (const int axis : {0, 1})
        if (!Scrolls(axis) || Range().Size()[axis] <= 0) velocity[axis] = 0;
}

bool ScrollView::OnWheel(float notches) {
    if (!content || !IsInteractable()) return false;
    const int axis = vertical;
    float& position = content->anchoredPosition[axis];
    position =
        std::clamp(position + notches * (vertical ? -wheelStep : wheelStep), Range().min[axis], Range().max[axis]);
    StopMovement();
    return true;
}
