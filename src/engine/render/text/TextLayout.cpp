/*
 * Breaks a text into lines, shrinks it if its style allows, and places letters, pictures and
 * strokes in a box whose y grows upwards. TextLayout::Set runs the one shared Typesetter: Take
 * shapes the text, LargestFittingSize tries sizes, and Place breaks the lines once more and fills
 * the layout. Measure stops after breaking the lines. Each Take replaces the text before it, so a
 * layout must be finished before the next begins. The remaining methods of TextLayout answer
 * questions about links, lines and carets from the stored cells.
 */
#include "engine/render/text/TextLayout.h"

#include "engine/core/Frame.h"
#include "engine/render/text/Font.h"
#include "engine/render/text/RichText.h"

namespace {

constexpr float pictureHeight = 1.25f, pictureGap = 0.04f;  // shares of the font size
constexpr float tolerance = 0.01f;                          // a box that was measured for a text must hold it

bool IsBlank(char32_t character) { return character == ' ' || character == '\n'; }
bool IsHyphen(char32_t character) { return character == '-' || character == U'—'; }

}  // namespace

// Sets one text after the other in the same memory. Until a text is placed, all lengths are shares of its font size,
// so trying another size only means breaking the lines again.
class Typesetter {
public:
    static Typesetter& Current() { return Frame::Current().Room<Typesetter>(); }

    void Take(std::string_view text, const TextStyle& style);
    // The size of the block of lines. A width of zero is no limit.
    Vector2 BreakLines(float width, float size, bool evenly);
    float LargestFittingSize(Vector2 box);
    void Place(TextLayout& layout, float size);

private:
    struct Line {
        int begin, end;  // with the blanks and the break at its end
        float width, scale;
    };

    bool Fits(Vector2 box, float size);
    int EndOfLine(int begin, float width) const;
    // `end` is where the next line would begin and must be above 0. A break after a hyphen counts
    // as within a word too.
    bool IsInWord(int end) const { return end < std::ssize(shaped) && !IsBlank(text.characters[end - 1]); }
    std::optional<int> CountLines(int paragraph, float width) const;
    float EvenWidth(int paragraph, float width) const;
    void PlaceLetter(TextLayout& layout, int letter, const Rect& cell, float baseline, float size) const;

    const TextStyle* style = nullptr;
    RichText text;
    std::vector<Font::Shaped> shaped;
    std::vector<Line> lines;
    // Set by BreakLines for Fits, which rejects a size that would cut a word.
    bool brokeWord = false;
};

void Typesetter::Take(std::string_view source, const TextStyle& textStyle) {
    // Just a pointer is kept, so the style must live until the last call for this text.
    style = &textStyle;
    text.Read(source, style->richText, style->size);
    // From here on, one index serves `shaped`, the characters and the manners.
    Font::Current().Shape(text.characters, shaped);
    for (std::size_t i = 0; i < shaped.size(); ++i) {
        const RichText::Manner& manner = text.manners[i];
        if (const Vector2 picture = manner.sprite.Size(); picture.y > 0)
            shaped[i] = {-1, pictureHeight * picture.x / picture.y + 2 * pictureGap};
        // A break takes no room, not even letter spacing. Other advances include the scale of
        // their manner, so they are shares of the text's base size.
        if (text.characters[i] == '\n') shaped[i] = {};
        else shaped[i].advance = (shaped[i].advance + style->letterSpacing) * manner.scale;
    }
}

// A word with a hyphen is parted there, but only if a line cannot hold it.
int Typesetter::EndOfLine(int begin, float width) const {
    int afterBlank = begin, afterHyphen = begin;
    float used = 0;
    for (int i = begin; i < std::ssize(text.characters); ++i) {
        const char32_t character = text.characters[i];
        if (character == '\n') return i + 1;
        used += shaped[i].advance;
        // With advances of 0.5 and a width of 2, "ab cd" passes the limit at "d" and breaks after
        // the blank, at 3. Blanks may stick out. The first character is accepted however wide it
        // is, otherwise a line could be empty and the callers would loop forever.
        if (width > 0 && used > width && character != ' ' && i > begin)
            return afterBlank > begin ? afterBlank : afterHyphen > begin ? afterHyphen : i;
        if (character == ' ') afterBlank = i + 1;
        if (IsHyphen(character)) afterHyphen = i + 1;
    }
    return static_cast<int>(text.characters.size());
}

// None where a word would have to be broken.
std::optional<int> Typesetter::CountLines(int paragraph, float width) const {
    int count = 0;
    for (int begin = paragraph; begin < std::ssize(shaped); ++count) {
        // The paragraph's own first character also follows a break, hence the first condition.
        if (begin > paragraph && text.characters[begin - 1] == '\n') break;
        begin = EndOfLine(begin, width);
        if (IsInWord(begin)) return std::nullopt;
    }
    return count;
}

// The narrowest width at which a paragraph needs no more lines than at this one: all lines are then about as long.
float Typesetter::EvenWidth(int paragraph, float width) const {
    const std::optional<int> lineCount = CountLines(paragraph, width);
    float tooNarrow = 0, fitting = width;
    // No line count compares as less than 1, so a paragraph that needs a word parted keeps its
    // width, as does one of a single line. Eight halvings narrow the search to 1/256 of the width,
    // and `fitting` holds a width that keeps the count.
    for (int halving = 0; lineCount > 1 && halving < 8; ++halving) {
        const float middle = (tooNarrow + fitting) / 2;
        (CountLines(paragraph, middle) == lineCount ? fitting : tooNarrow) = middle;
    }
    return fitting;
}

Vector2 Typesetter::BreakLines(float width, float size, bool evenly) {
    lines.clear();
    brokeWord = false;
    Vector2 block{};
    // A width of 200 at size 20 gives room for about 10 font sizes. Zero means no limit.
    const float room = style->wrap && width > 0 ? (width + tolerance) / size : 0;
    float longest = room;
    for (int begin = 0; begin < std::ssize(shaped); begin = lines.back().end) {
        const bool beginsParagraph = begin == 0 || text.characters[begin - 1] == '\n';
        // Every paragraph gets its own width, which then holds for all its lines.
        if (evenly && room > 0 && beginsParagraph) longest = EvenWidth(begin, room);
        const int end = EndOfLine(begin, longest);
        brokeWord |= IsInWord(end) && !IsHyphen(text.characters[end - 1]);
        Line line{begin, end, 0, 0};
        float pen = 0;
        for (int i = line.begin; i < line.end; ++i) {
            pen += shaped[i].advance;
            // Blanks at the end move the pen but do not count, so they cannot push a centred line
            // aside.
            if (!IsBlank(text.characters[i])) line.width = pen;
            // The largest letter sets the height. An empty line takes it from the manner of its
            // break.
            line.scale = std::max(line.scale, text.manners[i].scale);
        }
        block = {std::max(block.x, line.width), block.y + line.scale * style->lineSpacing};
        lines.push_back(line);
    }
    return block * size;
}

// A box side of zero or less is no limit. One line at size 20 with a spacing of 1.2 is 24 high but
// needs only 20. Evening is left out, as it does not add lines.
bool Typesetter::Fits(Vector2 box, float size) {
    const Vector2 block = BreakLines(box.x, size, false);
    // The air above the first line and below the last may stick out.
    const float height = block.y - (style->lineSpacing - 1) * size;
    return !brokeWord && (box.x <= 0 || block.x <= box.x + tolerance) && (box.y <= 0 || height <= box.y + tolerance);
}

// The smallest size is returned untested if nothing larger fits. Between 12 and 28, seven halvings
// come within 0.125 of the limit. The lines left behind are those of the last size tried, not
// necessarily of the one returned.
float Typesetter::LargestFittingSize(Vector2 box) {
    float fitting = style->minSize, tooLarge = style->size;
    if (fitting <= 0 || fitting >= tooLarge || Fits(box, tooLarge)) return tooLarge;
    for (int halving = 0; halving < 7; ++halving) {
        const float size = (fitting + tooLarge) / 2;
        (Fits(box, size) ? fitting : tooLarge) = size;
    }
    return fitting;
}

void Typesetter::Place(TextLayout& layout, float size) {
    const Vector2 box = glm::max(layout.box, 0.f), block = BreakLines(box.x, size, style->evenLines);
    // The values 0, 1 and 2 become shares of the free room: 0, 0.5 and 1 across, but 1, 0.5 and 0
    // upwards. Without a box the room is negative, so a centred block of 100 by 20 starts at (-50,
    // -10), around the origin.
    const Vector2 share(static_cast<int>(style->align) / 2.f, 1 - static_cast<int>(style->verticalAlign) / 2.f);
    const Vector2 corner = (box - block) * share;
    layout.bounds = {corner, corner + block};
    layout.fontSize = size;
    layout.lineCount = static_cast<int>(lines.size());
    layout.links = text.links;
    layout.letters.clear();
    layout.marks.clear();

    float top = layout.bounds.max.y;
    for (const Line& line : lines) {
        const float bottom = top - line.scale * style->lineSpacing * size;
        // Capitals stand in the middle of their line, which is what looks centred on a button.
        const float baseline = (top + bottom - Font::capHeight * line.scale * size) / 2;
        // Each line is aligned by its own width: one of 120 centred in a box of 200 starts at 40.
        float pen = (box.x - line.width * size) * share.x;
        for (int letter = line.begin; letter < line.end; ++letter) {
            const float next = pen + shaped[letter].advance * size;
            PlaceLetter(layout, letter, {{pen, bottom}, {next, top}}, baseline, size * text.manners[letter].scale);
            pen = next;
        }
        top = bottom;
    }
}

void Typesetter::PlaceLetter(TextLayout& layout, int letter, const Rect& cell, float baseline, float size) const {
    const RichText::Manner& manner = text.manners[letter];
    // The style's alpha also applies to coloured parts, so a text fades as a whole.
    const Color color = manner.color ? manner.color->WithAlpha(manner.color->a * style->color.a) : style->color;
    // Blanks and breaks get a cell too, which keeps the index of a letter equal to that of its
    // character, as carets need.
    layout.letters.push_back({text.characters[letter], cell, manner.link});

    if (const Vector2 picture = manner.sprite.Size(); picture.y > 0) {
        // Centred on the height of capitals. From the text's colour a picture takes nothing but
        // the alpha.
        const Rect rect = Rect::Around({cell.Center().x, baseline + Font::capHeight * size / 2},
                                       picture * (pictureHeight * size / picture.y));
        layout.marks.push_back({rect, -1, manner.sprite, Color().WithAlpha(color.a), size, letter});
    } else if (const int glyph = shaped[letter].glyph; glyph >= 0) {
        const Rect& rect = Font::Current().glyphs[glyph].rect;
        // The advance includes the letter spacing, and half of it goes before the glyph.
        const Vector2 pen(cell.min.x + style->letterSpacing * size / 2, baseline);
        layout.marks.push_back({{pen + rect.min * size, pen + rect.max * size}, glyph, {}, color, size, letter});
    }
    if (manner.underlined || manner.link >= 0) {
        // Spans the whole cell, so the strokes of neighbours on one baseline meet, also under
        // blanks.
        const Rect stroke{{cell.min.x, baseline - 0.19f * size}, {cell.max.x, baseline - 0.11f * size}};
        layout.marks.push_back({stroke, -1, {}, color, size, letter});
    }
}

void TextLayout::Set(std::string_view newText, const TextStyle& newStyle, Vector2 newBox) {
    // Makes repeated calls with the same values cheap.
    if (box == newBox && text == newText && style == newStyle) return;
    text = newText;
    style = newStyle;
    box = newBox;
    Typesetter& typesetter = Typesetter::Current();
    // Passes the stored style, which outlives this call's arguments. Place reads the box from the
    // layout, so that must be set by now as well.
    typesetter.Take(text, style);
    typesetter.Place(*this, typesetter.LargestFittingSize(box));
}

// Measures at the full size of the style and does not try smaller ones.
Vector2 TextLayout::Measure(std::string_view text, const TextStyle& style, float width) {
    Typesetter& typesetter = Typesetter::Current();
    typesetter.Take(text, style);
    return typesetter.BreakLines(width, style.size, style.evenLines);
}

std::string_view TextLayout::LinkAt(Vector2 point) const {
    for (const Letter& letter : letters)
        if (letter.link >= 0 && letter.cell.Contains(point)) return links[letter.link];
    return {};
}

std::vector<Rect> TextLayout::Lines() const {
    // Letters of one line share their bottom, so a lower one begins the next line.
    std::vector<Rect> lines;
    for (const Letter& letter : letters)
        if (lines.empty() || letter.cell.min.y < lines.back().min.y) lines.push_back(letter.cell);
        else lines.back() = Union(lines.back(), letter.cell);
    return lines;
}

Rect TextLayout::CaretBefore(int letter) const {
    const float height = fontSize * style.lineSpacing;
    if (letters.empty()) {
        // An empty text has bounds without height, so the caret's line is aligned here: with the
        // top at 100 and a height of 24 it reaches from 76 to 100.
        const float bottom = bounds.min.y - height * (1 - static_cast<int>(style.verticalAlign) / 2.f);
        return {{bounds.min.x, bottom}, {bounds.min.x, bottom + height}};
    }
    const Rect& cell = letters[std::clamp(letter, 0, LetterCount() - 1)].cell;
    // BreakLines makes no line after a final break, so the caret goes one line below the last,
    // where an empty line would be aligned.
    if (letter >= LetterCount() && letters.back().code == '\n') {
        const float x = std::max(box.x, 0.f) * static_cast<int>(style.align) / 2;
        return {{x, cell.min.y - height}, {x, cell.min.y}};
    }
    const float x = letter >= LetterCount() ? cell.max.x : cell.min.x;
    return {{x, cell.min.y}, {x, cell.max.y}};
}

int TextLayout::NearestCaret(Vector2 point) const {
    const auto distance = [&](int letter) {
        const Vector2 way = glm::abs(CaretBefore(letter).Center() - point);
        return std::pair(way.y, way.x);  // first the line, then the place in it
    };
    // There is one more caret than letters, the last being behind the text. Of equally near ones
    // the first wins, and an empty text gives 0.
    int nearest = 0;
    for (int letter = 1; letter <= LetterCount(); ++letter)
        if (distance(letter) < distance(nearest)) nearest = letter;
    return nearest;
}
