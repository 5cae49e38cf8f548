#pragma once

#include <string>
#include <vector>

#include "engine/data/MathFields.h"
#include "engine/render/Sprite.h"

ENUM(TextAlign, Left, Center, Right)
ENUM(TextVerticalAlign, Top, Middle, Bottom)

// How a text is set. Lengths are in the units of its box.
struct TextStyle {
    float size = 32;
    float minSize = 0;  // above zero, the text shrinks as far as this to fit its box
    Color color;
    TextAlign align = TextAlign::Center;
    TextVerticalAlign verticalAlign = TextVerticalAlign::Middle;
    bool wrap = true;
    bool evenLines = true;  // a paragraph's lines come out about as long, so that no word stands alone on the last
    bool richText = true;
    float letterSpacing = 0;   // a share of the size
    float lineSpacing = 1.2f;  // from line to line, times the size

    // Shares of the size, so that they shrink with it. An outline is at most 0.18; 0.11 looks right on buttons.
    float outline = 0;
    Color outlineColor{0.34f, 0.19f, 0.15f, 1};
    Vector2 shadow{};                  // where it falls; none at zero
    std::optional<Color> shadowColor;  // otherwise that of the outline

    bool operator==(const TextStyle&) const = default;
    FIELDS(TextStyle, size, minSize, color, align, verticalAlign, wrap, evenLines, richText, letterSpacing, lineSpacing,
           outline, outlineColor, shadow, shadowColor)
};

// A text broken into lines and placed in a box, whose lower left corner is 0, 0. It needs no window. Rich text knows
//
//     <color=#RRGGBB>..</color>   <size=40>..</size>   <size=80%>..</size>   <link="id">..</link>   <u>..</u>
//     <sprite name="ui-icon-gem">, or "Gem" for the same    <br>    <b> and <i>, which change nothing in our one font
//
// and leaves any other tag standing as text. A letter is a character or a picture that remains when tags are gone.
class TextLayout {
public:
    // Costs a comparison when nothing has changed. A width or height of zero sets no limit; the text is then aligned to
    // that edge as to a line.
    void Set(std::string_view text, const TextStyle& style, Vector2 box);

    // What a text needs at the style's full size, wrapped at this width unless it is zero.
    static Vector2 Measure(std::string_view text, const TextStyle& style, float width = 0);

    Rect Bounds() const { return bounds; }       // of the lines
    float FontSize() const { return fontSize; }  // after shrinking
    int LineCount() const { return lineCount; }
    int LetterCount() const { return static_cast<int>(letters.size()); }
    char32_t LetterAt(int letter) const { return letters[letter].code; }
    std::vector<Rect> Lines() const;  // around the letters of each, from the top

    // The id of the link under a point; empty where there is none.
    std::string_view LinkAt(Vector2 point) const;
    // For a caret: the upright line before a letter, or behind the last, and the one that is nearest to a point.
    Rect CaretBefore(int letter) const;
    int NearestCaret(Vector2 point) const;

private:
    friend class Painter;
    friend class Typesetter;

    struct Letter {
        char32_t code = 0;
        Rect cell;  // as wide as its step, as high as its line
        int link = -1;
    };
    // A glyph, a picture, or with neither a piece of an underline.
    struct Mark {
        Rect rect;
        int glyph = -1;
        Sprite sprite;
        Color color;
        float size = 0;
        int letter = 0;
    };

    std::string text;
    TextStyle style;
    Vector2 box{-1};

    std::vector<Letter> letters;
    std::vector<Mark> marks;
    std::vector<std::string> links;
    Rect bounds;
    float fontSize = 0;
    int lineCount = 0;
};
