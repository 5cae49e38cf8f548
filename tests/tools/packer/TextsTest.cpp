/*
 * Packs small made-up translation tables and compares the refusals with those expected. The tests
 * of refusals give every language the same sound table in a map from path to text, spoil a few,
 * and pass the map to Pack with the steps to run. An empty list means nothing was refused.
 */
#include "engine/content/Content.h"
#include "engine/render/text/Font.h"
#include "framework/localization/Locale.h"
#include "tests/support/ContentTest.h"

using testing::HasSubstr;
using testing::UnorderedElementsAre;

using TextsPacking = ContentTest;

TEST_F(TextsPacking, RefusesWhatAPlayerOfOneLanguageWouldMiss) {
    Files files;
    for (const std::string& name : Orvalib::LanguageNames())
        files[fmt::format("texts/{}.tsv", name)] = "# note\nrose_name\tRose\nwin\t{0} of @e:Rose\n";
    // This win also drops @e:Rose, yet only the lack of rose_name is refused: a translation may
    // leave out such a mark, but not {0}.
    files["texts/de.tsv"] = "win\t{0}\n";
    files["texts/fr.tsv"] = "rose_name\tRose\nwin\t{1}\nwin\t{0}\n";
    files["texts/tr.tsv"] = "rose_name\t<bold>@c:Roses</>\nwin\t{0}\nspare\tx\n";
    files["texts/it.tsv"] = "rose_name\t<mark>Rosa\nwin\t<u>{0}</color></u>\n";

    // The letters ё and Ș pass, and ☂ is told once though it comes three times.
    files["texts/ru.tsv"] = "rose_name\tРоза «ёȘ»\nwin\t{0} ☂☂\nrain\t☂\n";
    files["texts/es.tsv"] = "rose_name\t@a:Rose @c:{1}\nwin\t{0}\\N\n";
    // A lone < and a carriage return pass.
    files["texts/pt.tsv"] = "rose_name\t<mark Rosa</>\nwin\t{0} < 3\r\n";
    // The byte order mark is fine, but \xD1 opens a two-byte sequence that the letter o cannot
    // complete.
    files["texts/mx.tsv"] = "\uFEFFrose_name\t\xD1ora\nwin\t{0}\n";

    // The number of refusals must match too, so a needless one fails the test.
    EXPECT_THAT(
        Pack(files, {"font", "texts"}),
        UnorderedElementsAre(
            "texts/ru.tsv:2: there is no glyph in the font for '☂'", HasSubstr("de.tsv: rose_name is missing"),
            HasSubstr("fr.tsv:2: win has other placeholders"), HasSubstr("mx.tsv:1: the file is not saved as UTF-8"),
            HasSubstr("fr.tsv:3: win is there twice"), HasSubstr("it.tsv:1: rose_name: <mark> has no other end"),
            HasSubstr("it.tsv:2: win: </color> has no other end"), HasSubstr("tr.tsv:3: spare is not in"),
            HasSubstr("es.tsv:1: rose_name has other placeholders"),
            HasSubstr("es.tsv:1: rose_name: @a: means nothing"), HasSubstr("es.tsv:2: win: \\N means nothing"),
            HasSubstr("pt.tsv:1: rose_name: <mark Rosa has no other end"), HasSubstr("ru.tsv:3: rain is not in"),
            HasSubstr("style_bold_default"), HasSubstr("roses_chain")));
}

TEST_F(TextsPacking, ASlipIsToldOnceAndWhereItIs) {
    Files files;
    for (const std::string& name : Orvalib::LanguageNames()) files[fmt::format("texts/{}.tsv", name)] = "win\t{0}\n";
    // The odd one out is blamed, once, instead of every other language.
    files["texts/en.tsv"] = "win\tWon\n";
    EXPECT_EQ(Pack(files, {"texts"}), Lines{"texts/en.tsv:1: win has other placeholders than all translations"});
    files["texts/en.tsv"] = "win\t{0}/nWon\n";
    EXPECT_EQ(Pack(files, {"texts"}), Lines{"texts/en.tsv:1: win: /n means nothing here"});
    // Copied before de.tsv is spoiled, so that en.tsv is sound again.
    files["texts/en.tsv"] = files["texts/de.tsv"];
    // This is UTF-16. Without the length 8 the string would end at the first zero byte, after w.
    files["texts/de.tsv"] = std::string("\xFF\xFEw\0i\0n\0", 8);
    EXPECT_EQ(Pack(files, {"texts"}), Lines{"texts/de.tsv:1: the file is not saved as UTF-8"});
}

TEST_F(TextsPacking, NoLineBeginsWithASignThatFollowsASpace) {
    Files files;
    for (const std::string& name : Orvalib::LanguageNames())
        files[fmt::format("texts/{}.tsv", name)] = "win\tWon ! Won ?\n";
    ASSERT_EQ(Pack(files, {"texts"}), Lines{});
    // The plain space became a no-break one, so no line can wrap before the sign.
    EXPECT_THAT(std::string(Content::Current().Get("Localization", "texts")), HasSubstr("Won\u00A0! Won\u00A0?"));
}

TEST_F(TextsPacking, LettersThatOnlyPlayersTypeAreDrawnToo) {
    ASSERT_EQ(Pack({}, {"font"}), Lines{});
    std::vector<Font::Shaped> shaped;
    Font().Shape(U"ȘłΔ₺", shaped);
    for (const Font::Shaped& letter : shaped) EXPECT_GE(letter.glyph, 0);
}
