/*
 * Measures, lays out and draws a text, and reveals it letter by letter. Typewriter works only
 * through the label's visibleLetters, counting up from 0 and ending at -1, which shows all.
 */
#include "engine/ui/Label.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/Painter.h"

COMPONENT(Label)
COMPONENT(Typewriter)

static constexpr Color mutedInk{0x8C / 255.f, 0x86 / 255.f, 0xAB / 255.f, 1};

// A box of zero would mean no limit, and a text that was given its preferred width must not wrap for rounding.
static Vector2 BoxOf(Vector2 size) { return glm::max(size, 0.f) + 0.05f; }

const TextLayout& Label::Layout() {
    layout.Set(text, style, BoxOf(Rectangle().Size()));
    return layout;
}

std::string_view Label::LinkAt(Vector2 screenPoint) {
    return Layout().LinkAt(Rectangle().LocalPoint(screenPoint) - Rectangle().LocalRect().min);
}

float Label::PreferredSize(int axis) {
    // The height depends on the width the rectangle has now, so it is right only once that width
    // is set.
    const float width = axis == 0 ? longestLine : BoxOf(Rectangle().Size()).x;
    Measured& last = measured[axis];
    if (last.width != width || last.text != text || last.style != style)
        last = {text, style, width, TextLayout::Measure(text, style, width)[axis]};
    return last.size;
}

void Label::NoteInputs(LayoutInputs& inputs) const {
    inputs.Add(std::hash<std::string>()(text), style.size, style.wrap, style.richText, style.letterSpacing,
               style.lineSpacing, style.outline);
}

void Label::Draw(Painter& painter, const Rect& rect, bool muted) {
    if (text.empty()) return;
    TextStyle shown = style;
    if (muted) {
        shown.color = mutedInk;
        shown.outline = 0;
        shown.shadow = {};
    }
    // Shares its layout with Layout(), which sets the style without muting; each sets it anew
    // before use.
    layout.Set(text, shown, BoxOf(rect.Size()));
    painter.DrawText(layout, rect.min, color, visibleLetters);
}

void Typewriter::ShowText(std::string_view text) {
    Label& label = *Object().Get<Label>();
    label.SetText(text);
    label.visibleLetters = 0;
    typing = true;
    untilNext = 0;
    if (!useTypewriter) SkipToEnd();
}

void Typewriter::SkipToEnd() {
    // Clearing the flag first lets the event be raised only once, however often this is called.
    if (!std::exchange(typing, false)) return;
    Object().Get<Label>()->visibleLetters = -1;
    TextShownEvent.Raise();
}

void Typewriter::OnUpdate() {
    if (!typing) return;
    Label& label = *Object().Get<Label>();
    const TextLayout& layout = label.Layout();
    // A long frame shows several letters, and the remainder carries over: at 40 letters a second,
    // 0.06 seconds from a count of 0 show three and leave 0.015 to wait.
    for (untilNext -= clocks.engineDelta; untilNext <= 0 && label.visibleLetters < layout.LetterCount();) {
        const bool endsSentence =
            std::u32string_view(U".!?…").find(layout.LetterAt(label.visibleLetters++)) != std::u32string_view::npos;
        untilNext += 1 / lettersPerSecond + (endsSentence ? sentencePause : 0);
    }
    // An empty text has no letters to wait for, so it ends at the first update.
    if (label.visibleLetters >= layout.LetterCount()) SkipToEnd();
}
