#pragma once

#include "engine/render/text/TextLayout.h"
#include "engine/ui/Graphic.h"

// A text in the interface, set into its rectangle. Its `color` lies over all of it, the outline too; that of the
// letters is in the style. Touches go through it unless it is told otherwise.
class Label : public Graphic {
public:
    Label() { blocksPointer = false; }

    std::string text;
    TextStyle style;
    float longestLine = 0;    // above 0: it wraps there rather than ask for more width
    int visibleLetters = -1;  // below 0: all

    FIELDS(Label, text, style, longestLine, Inherited<Graphic>(*this))

    const std::string& Text() const { return text; }
    void SetText(std::string_view value) { text = value; }

    // The current layout of the text; its origin is the rectangle's lower left corner.
    const TextLayout& Layout();
    std::string_view LinkAt(Vector2 screenPoint);  // its id; empty where there is none

    float PreferredSize(int axis) override;
    void NoteInputs(LayoutInputs& inputs) const override;
    void Draw(Painter& painter, const Rect& rect, bool muted) override;

private:
    struct Measured {
        std::string text;
        TextStyle style;
        float width = -1;
        float size = 0;
    };

    TextLayout layout;
    Measured measured[2];  // by axis: a layout group asks in every frame
};

// Lets the label of its object appear letter by letter, with a breath after each sentence.
class Typewriter : public Component {
public:
    bool useTypewriter = true;  // false: texts appear at once
    float lettersPerSecond = 40;
    float sentencePause = 0.25f;

    FIELDS(Typewriter, useTypewriter, lettersPerSecond, sentencePause)

    void ShowText(std::string_view text);
    void SkipToEnd();
    bool IsTyping() const { return typing; }

    Event<> TextShownEvent;  // once for each text, however it got there

    void OnUpdate() override;

private:
    bool typing = false;
    double untilNext = 0;
};
