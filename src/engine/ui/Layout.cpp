/*
 * Decides where the children of a layout group go and how large they are, one axis at a time.
 * RectTransform::LayOut calls Arrange for the width and later for the height, and PreferredSize
 * answers when a fitter or an enclosing stack asks what the content wants. Both start from
 * CollectChildren, and the outcome reaches a child through Put, which writes its anchors,
 * sizeDelta and anchoredPosition. NoteInputs has to cover each setting that the outcome depends
 * on, or a change of it would leave the layout hash as it was. ScaleToFit belongs to no group and
 * scales its own object on each late update.
 */
#include "engine/ui/Layout.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/Screen.h"

COMPONENT(LayoutElement)
COMPONENT(ContentSizeFitter)
COMPONENT(StackLayout)
COMPONENT(GridLayout)
COMPONENT(ScaleToFit)

const std::vector<RectTransform*>& LayoutGroup::CollectChildren() {
    // The list is refilled in place, so the returned reference shows the children only until the
    // next call on the same group. Asking a child for its preferred size meanwhile is fine, for a
    // nested group has a list of its own.
    children.clear();
    for (const auto& object : Object().Children()) {
        RectTransform* child = object->IsActive() ? RectTransform::Of(*object) : nullptr;
        if (child && !(child->parts.element && child->parts.element->ignoreLayout)) children.push_back(child);
    }
    return children;
}

// Alignment counts from the bottom but offsets count from the top, hence the 1 - y: with 100 to
// spare and alignment.y at 0.25, the offset is 75. Negative room works too, and shares out the
// overflow in the same way.
float LayoutGroup::AlignedOffset(int axis, float spareRoom) const {
    return spareRoom * (axis == 0 ? alignment.x : 1 - alignment.y);
}

// Both anchors go to the left or the top edge, so that sizeDelta is the whole size and the
// parent's size adds nothing. The position is that of the pivot: with padding.top 10, offset 20,
// size 40 and pivot.y 0.5 it is -10 - 20 - 20 = -50.
void LayoutGroup::Put(RectTransform& child, int axis, float offset, float size) const {
    child.anchors.min[axis] = child.anchors.max[axis] = axis == 0 ? 0 : 1;
    child.sizeDelta[axis] = size;
    child.anchoredPosition[axis] =
        axis == 0 ? padding.left + offset + size * child.pivot.x : -padding.top - offset - size * (1 - child.pivot.y);
}

StackLayout::Wish StackLayout::WishOf(RectTransform& child, int axis) const {
    const ChildSize rule = axis == 0 ? childWidth : childHeight;
    const ContentSizeFitter* fitter = child.parts.fitter;
    const bool fitsItself = fitter && (axis == 0 ? fitter->width : fitter->height);
    // A fitter sets its size again when the child itself is laid out, after this group. Counting
    // with that same size keeps the neighbours in step, and equal least and preferred sizes let
    // the child neither shrink nor grow.
    if (fitsItself || rule == ChildSize::Keep) {
        const float size = fitsItself ? child.PreferredSize(axis) : child.sizeDelta[axis];
        return {size, size, 0};
    }
    const LayoutElement* element = child.parts.element;
    const float flexible = element ? element->flexibleSize[axis] : 0;
    return {element ? element->minSize[axis] : 0, child.PreferredSize(axis),
            rule == ChildSize::Expand ? std::max(flexible, 1.f) : flexible};
}

float StackLayout::PreferredSize(int axis) {
    // The bool compares as 0 or 1, so a row runs along axis 0 and a column along axis 1.
    const bool along = axis == vertical;
    const auto& all = CollectChildren();
    // Without the test for an empty list, the unsigned size() - 1 would wrap around to a huge
    // number.
    float size = along && !all.empty() ? spacing * (all.size() - 1) : 0;
    for (RectTransform* child : all) {
        const float preferred = WishOf(*child, axis).preferred;
        size = along ? size + preferred : std::max(size, preferred);
    }
    return size + padding.Sum(axis);
}

void StackLayout::Arrange(int axis) { axis == vertical ? ArrangeAlong(axis) : ArrangeAcross(axis); }

void StackLayout::NoteInputs(LayoutInputs& inputs) const {
    LayoutGroup::NoteInputs(inputs);
    inputs.Add(vertical, spacing, childWidth, childHeight);
}

void StackLayout::ArrangeAlong(int axis) {
    const auto& all = CollectChildren();
    if (all.empty()) return;
    Wish sum{};
    for (RectTransform* child : all) {
        const Wish wish = WishOf(*child, axis);
        sum = {sum.least + wish.least, sum.preferred + wish.preferred, sum.flexible + wish.flexible};
    }
    const float room = Rectangle().Size()[axis] - padding.Sum(axis) - spacing * (all.size() - 1);
    // Every child stands equally far between its least and its preferred size. With sums of 100
    // and 200 and a room of 150, granted is 0.5 and nothing is spare.
    const float granted = InverseLerp(sum.least, sum.preferred, room);
    const float spare = room - Lerp(sum.least, sum.preferred, granted);
    const bool grows = spare > 0 && sum.flexible > 0;

    // Growing children use up the whole spare room, which leaves nothing to align.
    float offset = grows ? 0 : AlignedOffset(axis, spare);
    for (RectTransform* child : all) {
        const Wish wish = WishOf(*child, axis);
        // A spare of 60 with flexible shares of 1 and 3 adds 15 and 45.
        const float size =
            Lerp(wish.least, wish.preferred, granted) + (grows ? spare * wish.flexible / sum.flexible : 0);
        Put(*child, axis, offset, size);
        offset += size + spacing;
    }
}

void StackLayout::ArrangeAcross(int axis) {
    const float room = Rectangle().Size()[axis] - padding.Sum(axis);
    for (RectTransform* child : CollectChildren()) {
        const Wish wish = WishOf(*child, axis);
        // A flexible child fills the room, another takes what it prefers up to the room. The least
        // size wins over both, even if the child then sticks out.
        const float size = std::max(wish.least, wish.flexible > 0 ? room : std::min(wish.preferred, room));
        Put(*child, axis, AlignedOffset(axis, room - size), size);
    }
}

Vector2Int GridLayout::CellCounts(int childCount) const {
    const auto dividedUp = [](int count, int by) { return (count + by - 1) / by; };
    constexpr float slack = 0.01f;  // a row that fits exactly must not lose its last cell to rounding
    // A row of n cells has n - 1 gaps, so one more spacing in the room makes this a plain
    // division: cells of 100 with gaps of 10 in 320 give 330 / 110 = 3.
    const float room = Rectangle().Size().x - padding.Sum(0) + spacing.x + slack;
    const int fitting = FloorToInt(room / std::max(1.f, cellSize.x + spacing.x));
    // At least 1, for the next line divides by it. Seven children in 3 rows make 3 across. Without
    // children both counts come out as 0, and the loop in Arrange, which divides by counts.x, does
    // not run.
    const int across = std::max(1, columns > 0 ? columns : rows > 0 ? dividedUp(childCount, rows) : fitting);
    return {std::min(across, childCount), dividedUp(childCount, across)};
}

float GridLayout::PreferredSize(int axis) {
    return Extent(axis, CellCounts(std::ssize(CollectChildren()))[axis]) + padding.Sum(axis);
}

void GridLayout::Arrange(int axis) {
    // This overwrites the cellSize field before anything else reads it. A width of 430 without
    // padding, with gaps of 10 and 4 columns, gives 440 / 4 - 10 = 100.
    if (shareWidth && columns > 0)
        cellSize.x = (Rectangle().Size().x - padding.Sum(0) + spacing.x) / columns - spacing.x;
    const auto& all = CollectChildren();
    const Vector2Int counts = CellCounts(std::ssize(all));
    const float start = AlignedOffset(axis, Rectangle().Size()[axis] - padding.Sum(axis) - Extent(axis, counts[axis]));
    for (int i = 0; i < std::ssize(all); ++i) {
        const int cell = axis == 0 ? i % counts.x : i / counts.x;
        const bool centered = centerLastRow && axis == 0 && i / counts.x == counts.y - 1;
        // Half the empty cells, measured in cells: 7 children in 3 columns leave 2 of 9 empty, so
        // the last one moves in by 1, to the middle.
        const float indent = centered ? static_cast<float>(counts.x * counts.y - std::ssize(all)) / 2 : 0;
        Put(*all[i], axis, start + (cell + indent) * (cellSize + spacing)[axis], cellSize[axis]);
    }
}

void GridLayout::NoteInputs(LayoutInputs& inputs) const {
    LayoutGroup::NoteInputs(inputs);
    inputs.Add(cellSize, spacing, columns, rows, shareWidth, centerLastRow);
}

void ScaleToFit::OnLateUpdate() {
    const RectTransform* parent = RectTransform::Of(*Object().Parent());
    if (!parent) return;
    // It stands in the middle of the screen, so the larger notch counts for both sides.
    const Screen& screen = Screen::Current();
    const Vector2 notch = glm::max(screen.SafeArea().min, screen.Size() - screen.SafeArea().max);
    const Vector2 room = glm::min(parent->Size(), (screen.Size() - 2.f * notch) / screen.PixelsPerInterfaceUnit());
    // Rectangle().Size() leaves out the object's own scale, so repeating this every frame does not
    // shrink it further. A width of 1000 with a margin of 20 in a room of 780 gives 0.75; Clamp01
    // keeps it from growing beyond its normal size.
    const Vector2 shares = room / glm::max(Rectangle().Size() + 2.f * margin, 1.f);
    Object().localScale = Vector3(Clamp01(std::min(shares.x, shares.y)));
}
