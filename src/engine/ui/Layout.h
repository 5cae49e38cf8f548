#pragma once

#include "engine/ui/RectTransform.h"

// Rectangles that take their size from their content, or their place from their neighbours. Widths are settled first,
// for the height of a text depends on its width.

struct Padding {
    float left = 0, top = 0, right = 0, bottom = 0;

    float Sum(int axis) const { return axis == 0 ? left + right : top + bottom; }
    FIELDS(Padding, left, top, right, bottom)
};

// Overrules what the content of its rectangle asks for.
class LayoutElement : public RectPart<LayoutElement, &RectTransform::Parts::element> {
public:
    bool ignoreLayout = false;  // the parent's group leaves it where it is
    Vector2 minSize{};
    Vector2 preferredSize{-1};  // below 0: as the content says
    Vector2 maxSize{-1};        // below 0: no limit
    Vector2 flexibleSize{};     // its share of the room that a stack has to spare

    FIELDS(LayoutElement, ignoreLayout, minSize, preferredSize, maxSize, flexibleSize)
};

// Gives its rectangle the preferred size.
class ContentSizeFitter : public RectPart<ContentSizeFitter, &RectTransform::Parts::fitter> {
public:
    bool width = false, height = false;

    FIELDS(ContentSizeFitter, width, height)
};

// Places the active children of its object, in their order.
class LayoutGroup : public RectPart<LayoutGroup, &RectTransform::Parts::layout> {
public:
    Padding padding;
    Vector2 alignment{0.5f};  // where the children gather when there is room to spare: 0, 0 is the lower left

    FIELDS(LayoutGroup, padding, alignment)

    virtual float PreferredSize(int axis) = 0;
    virtual void Arrange(int axis) = 0;
    virtual void NoteInputs(LayoutInputs& inputs) const { inputs.Add(padding, alignment); }

protected:
    const std::vector<RectTransform*>& CollectChildren();
    // Offsets count from the left and from the top, inside the padding.
    float AlignedOffset(int axis, float spareRoom) const;
    void Put(RectTransform& child, int axis, float offset, float size) const;

private:
    std::vector<RectTransform*> children;
};

// Keep: the size that the child has. Preferred: what it asks for; it shrinks where room is short. Expand: it also
// grows.
ENUM(ChildSize, Keep, Preferred, Expand)

// A row from the left, or a column from the top.
class StackLayout : public LayoutGroup {
public:
    bool vertical = false;
    float spacing = 0;
    ChildSize childWidth = ChildSize::Keep;
    ChildSize childHeight = ChildSize::Keep;

    FIELDS(StackLayout, Inherited<LayoutGroup>(*this), vertical, spacing, childWidth, childHeight)

    float PreferredSize(int axis) override;
    void Arrange(int axis) override;
    void NoteInputs(LayoutInputs& inputs) const override;

private:
    struct Wish {
        float least, preferred, flexible;
    };

    Wish WishOf(RectTransform& child, int axis) const;
    void ArrangeAlong(int axis);
    void ArrangeAcross(int axis);
};

// Equal cells, row by row from the top left.
class GridLayout : public LayoutGroup {
public:
    Vector2 cellSize{100};
    Vector2 spacing{};
    int columns = 0;  // 0: as many as `rows` needs, or else as many as fit
    int rows = 0;
    bool shareWidth = false;     // the `columns` fill the rectangle, whatever the cell size says
    bool centerLastRow = false;  // when it is not full

    FIELDS(GridLayout, Inherited<LayoutGroup>(*this), cellSize, spacing, columns, rows, shareWidth, centerLastRow)

    float PreferredSize(int axis) override;
    void Arrange(int axis) override;
    void NoteInputs(LayoutInputs& inputs) const override;

private:
    Vector2Int CellCounts(int childCount) const;
    float Extent(int axis, int cells) const {
        return std::max(0.f, cells * (cellSize + spacing)[axis] - spacing[axis]);
    }
};

// Scales its object down until its rectangle fits into the parent's. Its texts shrink too, so this is
// the last resort, after OtherPlaces.
class ScaleToFit : public RectComponent {
public:
    Vector2 margin{};  // kept free on either side

    FIELDS(ScaleToFit, margin)
    void OnEnabled() override { OnLateUpdate(); }
    void OnLateUpdate() override;
};
