/*
 * Lays out a horizontal strip of cards in one or more rows and turns the scroll offset into the
 * range of indexes in view. The content's x is 0 at the start and goes negative as the strip
 * scrolls. SizeContent settles the row count that GetPosition and VisibleRange rely on, so it runs
 * before cards are placed.
 */
#include "ui/elements/ListScroller.h"

#include "engine/ui/Canvas.h"

namespace UI {

void BaseListScroller::OnEnabled() {
    whileEnabled += scrollRect->ScrolledEvent.Subscribe([this](Vector2) { UpdateRenderers(); });
    whileEnabled += scrollRect->Viewport().SizeChangedEvent.Subscribe([this] { OnViewportResized(); });
}

int BaseListScroller::RowsThatSuit() {
    if (!wrapsIntoRows) return 1;
    const Vector2 gaps(gap, rowGap), padding(horizontalPadding, verticalPadding);
    // The added gap makes up for the last card having none after it: 980 units with cards of 180
    // and gaps of 20 fit (980 + 20) / 200 = 5.
    const Vector2 fitting =
        glm::max(glm::floor((ViewportSize() - 2.f * padding + gaps) / (RendererSize() + gaps)), 1.f);
    // With 5 columns and 2 rows fitting, 4 cards take one row, 7 take two, and 12 would need three
    // but get two.
    return static_cast<int>(std::clamp(std::ceil(places / fitting.x), 1.f, fitting.y));
}

// When a turned screen has other rows or gaps, the card at the left edge stays there.
void BaseListScroller::OnViewportResized() {
    if (RowsThatSuit() == rows && gap == placedGap) return UpdateRenderers();
    // Must precede Rearrange, as it needs the old rows and gap: at x = -630, with cards of 200, a
    // gap of 10 and 2 rows, it is column 3, index 6.
    const int first = static_cast<int>(std::round(-ContentPosition().x / (RendererSize().x + placedGap))) * rows;
    Rearrange();
    ScrollInside(GetPosition(0).x - GetPosition(first).x, false);
}

void BaseListScroller::Rearrange() {
    SizeContent(places);
    PlaceRenderers();
    UpdateRenderers();
}

Vector2 BaseListScroller::GetPosition(int index) {
    // Indexes run down each column while y grows upwards: with 2 rows, index 5 is in column 2, at
    // the bottom.
    const int column = index / rows, rowsBelow = rows - 1 - index % rows;
    return {horizontalPadding + horizontalMarginLeft + (RendererSize().x + gap) * column,
            verticalPadding + (RendererSize().y + rowGap) * rowsBelow};
}

BaseListScroller::Range BaseListScroller::VisibleRange(int count) {
    const float width = RendererSize().x, step = width + gap;
    const Mask* mask = scrollRect->Viewport().Object().Get<Mask>();
    const float margin = mask ? mask->margin.x : 0;  // cards show there, too
    const float left = -ContentPosition().x - GetPosition(0).x - margin;
    // The first column whose right edge lies beyond `left`: with width 100, step 110 and left 210,
    // column 1 ends at 210 and is out, so this gives 2.
    const int first = static_cast<int>(std::floor((left - width) / step)) + 1;
    const int end = static_cast<int>(std::ceil((left + ViewportSize().x + 2 * margin) / step));
    return {std::clamp(first * rows, 0, count), std::clamp(end * rows, 0, count)};
}

void BaseListScroller::SizeContent(int count) {
    places = count;
    rows = RowsThatSuit();
    placedGap = gap;
    // That index lies one column past the last card, even if the last column is part full: 5 cards
    // in 2 rows give index 6, column 3.
    Content().SetSize(0, GetPosition(count + rows - 1).x - gap + horizontalPadding + horizontalMarginRight);
    Content().SetSize(1, GetPosition(0).y + RendererSize().y + verticalPadding);
}

void BaseListScroller::Place(SceneObject& renderer, int index) {
    RectTransform& rectangle = RectTransform::Require(renderer);
    rectangle.anchors = {{0, 0}, {0, 0}};
    // Turns the lower left corner into the pivot's position; sizeDelta is the full size only
    // because both anchors coincide.
    rectangle.anchoredPosition = GetPosition(index) + rectangle.sizeDelta * rectangle.pivot;
}

void BaseListScroller::ScrollTo(int index, bool animate) {
    ScrollInside((ViewportSize().x - RendererSize().x) / 2 - GetPosition(index).x, animate);
}

// As far as the ends allow.
void BaseListScroller::ScrollInside(float x, bool animate) {
    // The cap at 0 comes last, so content narrower than the viewport stays at the left edge.
    DoScroll(std::min(std::max(x, ViewportSize().x - ContentSize().x), 0.f), animate);
}

void BaseListScroller::ResetScroll() { DoScroll(0, false); }

// Across the whole content takes a second.
void BaseListScroller::DoScroll(float x, bool animate) {
    if (animate) {
        // 500 units of a content of 2000 give 0.25 seconds, which the minimum below raises to 0.3.
        const float share = std::abs(ContentPosition().x - x) / std::max(ContentSize().x, 1.f);
        scrollRect->ScrollTo({x, ContentPosition().y}, std::max(share, MIN_SCROLL_SPEED));
        return;
    }
    scrollRect->StopMovement();
    Content().anchoredPosition.x = x;
    UpdateRenderers();
}

}  // namespace UI
