/*
 * Checks how text is broken into lines, measured, shrunk to fit, aligned and drawn. Most tests
 * change the fixture's style, then call Broken, which lays the text out and returns its letters
 * with a bar at each line break. Boxes are mostly as wide as Width says some words are, so the
 * cases do not depend on the font's exact measures. The last test goes through a TextRenderer and
 * counts quads.
 */
#include "engine/render/text/TextLayout.h"

#include "engine/render/text/TextRenderer.h"
#include "tests/engine/render/RenderTest.h"

namespace {

struct TextLayoutTest : RenderTest {
    // With a bar between the lines.
    std::string Broken(std::string_view text, Vector2 box) {
        layout.Set(text, style, box);
        std::string lines;
        for (int i = 0; i < layout.LetterCount(); ++i) {
            // A letter whose caret stands at another height than the one before starts a new line.
            // A line feed is a letter of the line it ends, so "a\n\nb" gives "a\n|\n|b".
            if (i > 0 && layout.CaretBefore(i).min.y != layout.CaretBefore(i - 1).min.y) lines += '|';
            // Whatever is not ASCII shows as a tilde, such as a no-break space or a sprite.
            lines += layout.LetterAt(i) < 128 ? static_cast<char>(layout.LetterAt(i)) : '~';
        }
        return lines;
    }
    float Width(std::string_view text) const { return TextLayout::Measure(text, style).x; }

    TextStyle style;
    TextLayout layout;
};

TEST_F(TextLayoutTest, BreaksWhereAReaderExpects) {
    // Even lines would move breaks to balance the lengths; without them each line takes as many
    // words as fit.
    style.evenLines = false;
    const float width = Width("merge three");
    // The space at a break stays on the upper line although it no longer fits the width. A
    // no-break space ties "!" to "three", so both move down. A word with hyphens moves down whole
    // and is split after a hyphen only if it is too long for a line of its own; a word without any
    // is split between letters.
    const std::pair<const char*, const char*> cases[] = {{"merge three", "merge three"},
                                                         {"merge three eggs", "merge three |eggs"},
                                                         {"merge three\u00A0!", "merge |three~!"},
                                                         {"merge dew-drops", "merge |dew-drops"},
                                                         {"a dew-drop-merger", "a |dew-drop-|merger"},
                                                         {"a\n\nb<br>c", "a\n|\n|b\n|c"},
                                                         {"mmmmmmmmmm", "mmmmmm|mmmm"},
                                                         {"", ""}};
    for (const auto& [text, lines] : cases) EXPECT_EQ(Broken(text, {width, 0}), lines);
    // Even a box narrower than any letter gets one letter a line.
    EXPECT_EQ(Broken("abc", {1, 0}), "a|b|c");
    style.wrap = false;
    EXPECT_EQ(Broken("merge three eggs", {width, 0}), "merge three eggs");
}

TEST_F(TextLayoutTest, ALineIsAsWideAsItsLetters) {
    layout.Set("merge three\n\neggs", style, {400, 0});
    const std::vector<Rect> lines = layout.Lines();
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_NEAR(lines[0].Size().x, Width("merge three"), 0.1f);
    // The empty paragraph still counts as a line, with no width.
    EXPECT_NEAR(lines[1].Size().x, 0, 0.1f);
    EXPECT_NEAR(lines[2].Size().x, Width("eggs"), 0.1f);
    // Y grows upwards and lines touch: the bottom of one is the top of the next.
    EXPECT_NEAR(lines[0].min.y, lines[1].max.y, 0.1f);
}

TEST_F(TextLayoutTest, EvenLinesLeaveNoWordAloneInAnyParagraph) {
    // This width would leave "it?" alone on the last line. Even lines break earlier instead, and
    // the short first paragraph is balanced by itself.
    const float width = Width("I found a leaf. Do you want");
    EXPECT_EQ(Broken("A leaf!\nI found a leaf. Do you want it?", {width, 0}),
              "A leaf!\n|I found a leaf. |Do you want it?");
    // The measure is the wider of the two lines, not the width that was allowed.
    EXPECT_NEAR(TextLayout::Measure("I found a leaf. Do you want it?", style, width).x, Width("Do you want it?"), 1);
    style.evenLines = false;
    EXPECT_EQ(Broken("I found a leaf. Do you want it?", {width, 0}), "I found a leaf. Do you want |it?");
}

TEST_F(TextLayoutTest, TakesKnownTagsOutAndLeavesTheRest) {
    // A tag with a value that cannot be read, such as size=x, stays as text, while a closing tag
    // without an opening one vanishes. A sprite counts as one letter, and a UTF-8 sequence that is
    // cut off becomes a single question mark.
    const std::pair<const char*, const char*> cases[] = {
        {"<color=#FF0000>a</color><b>b</b>", "ab"}, {"<color=#FF00>a", "<color=#FF00>a"},
        {"<size=x>a</size></color>", "<size=x>a"},  {"1 < 2 <u>or</u> 3 > 2 <", "1 < 2 or 3 > 2 <"},
        {"<sprite name=\"Gem\">5", "~5"},           {"<link=\">a\xE2\x82", "a?"}};
    // A box of width zero does not wrap.
    for (const auto& [text, letters] : cases) EXPECT_EQ(Broken(text, {}), letters);
    // The style's size is 32, so 64 doubles the width, and percentages are taken from 32.
    EXPECT_NEAR(Width("<size=64>Dew</size>"), 2 * Width("Dew"), 0.01f);
    EXPECT_NEAR(Width("<size=50%>Dew"), Width("Dew") / 2, 0.01f);
    EXPECT_GT(Width("<sprite name=\"Gem\">"), style.size);
    style.richText = false;
    EXPECT_EQ(Broken("<b>a", {}), "<b>a");
}

TEST_F(TextLayoutTest, ShrinksRatherThanBreakAWordButNotBelowItsLeast) {
    style.minSize = 20;
    const float width = Width("Einstellungen");
    EXPECT_EQ(Broken("Einstellungen", {width, 200}), "Einstellungen");
    EXPECT_EQ(layout.FontSize(), 32);
    EXPECT_EQ(Broken("Einstellungen", {width * 0.75f, 200}), "Einstellungen");
    // Three quarters of the width need three quarters of the size: 32 * 0.75 = 24.
    EXPECT_NEAR(layout.FontSize(), 24, 0.2f);
    // A height of 34 has no room for a second line, so the words shrink although they could wrap.
    EXPECT_EQ(Broken("Ein Ein Ein", {Width("Ein Ein Ein") * 0.75f, 34}), "Ein Ein Ein");
    layout.Set("Einstellungen", style, {width / 2, 200});
    // Half the width would need size 16. Shrinking stops at 20, and the word is broken after all.
    EXPECT_EQ(layout.FontSize(), 20);
    EXPECT_EQ(layout.LineCount(), 2);
}

TEST_F(TextLayoutTest, FindsLinksAndCaretsWhereTheTextWasAligned) {
    style.align = TextAlign::Right;
    style.verticalAlign = TextVerticalAlign::Top;
    layout.Set("Read <link=\"https://example.com/?a=b\">this</link>", style, {500, 300});
    // The only line ends in the upper right corner of the box, so its letters lie just below y =
    // 300.
    EXPECT_LT(glm::distance(layout.Bounds().max, Vector2(500, 300)), 0.01f);
    EXPECT_EQ(layout.LinkAt({495, 280}), "https://example.com/?a=b");
    // 20 units left of "this" lies "Read", which is no link; the point after it is below the line.
    EXPECT_EQ(layout.LinkAt({500 - Width("this") - 20, 280}), "");
    EXPECT_EQ(layout.LinkAt({495, 200}), "");
    // "Read " has five letters, so the caret before "this" is 5 and the one at the end is 9.
    // Points far outside the text get the nearest caret.
    EXPECT_EQ(layout.NearestCaret({500 - Width("this"), 0}), 5);
    EXPECT_EQ(layout.NearestCaret({900, 280}), 9);
}

TEST_F(TextLayoutTest, DrawsShadowOutlineAndFaceOfTheLettersThatHaveAppeared) {
    auto& text = object.Add<TextRenderer>();
    object.localPosition = {10, 5, 0};
    text.text = "a <color=red>bc</color>";
    EXPECT_EQ(Record().QuadCount(), 3);
    text.style.outline = 0.1f;
    text.style.shadow = {0, -0.1f};
    text.visibleLetters = 3;
    EXPECT_EQ(Record().QuadCount(), 2 * 3);
    // Neither the colour tag nor shadow and outline split the drawing into further runs.
    EXPECT_EQ(list.runs.size(), 1u);
}

}  // namespace
