#include "framework/localization/LocalizationManager.h"

#include "app/localization/PVLoc.h"
#include "app/localization/PVLocalizationManager.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Localization : FrameTest {
    Localization() {
        manager.tags = App::PVLocalizationManager::gameTags;
        manager.SetCurrentLang(Locale::en);
        manager.StartRoutine(manager.Init());
    }

    void Add(std::string table) { manager.model.Merge(tables.emplace_back(std::move(table)), "test"); }

    std::list<std::string> tables;
    LocalizationManager& manager = object.Add<LocalizationManager>();
};

TEST_F(Localization, ATableInJsonIsReadOrWarnedOf) {
    EXPECT_EQ(LocStringMap::Parse(R"({"loc":{"k":{"de":"eins"}}})").value().loc["k"]["de"], "eins");
    EXPECT_FALSE(LocStringMap::Parse(R"({"loc":{"k":7}})"));
    EXPECT_EQ(log.TakeWarnings().size(), 1u);
}

TEST_F(Localization, ALaterRowReplacesAllLanguagesOfItsKey) {
    Add("strings\ten\tru\nk\tone\tодин\nstays\ttwo\tдва\nblank\tthree\t\n");
    Add("strings\ten\nk\tuno");
    EXPECT_EQ(Loc::Str("k"), "uno");
    EXPECT_THAT(Loc::GetStringKeys(), ElementsAre("k", "stays", "blank"));

    manager.SetCurrentLang(Locale::ru);
    EXPECT_EQ(Loc::Str("stays"), "два");
    EXPECT_EQ(Loc::Str("blank"), "");
    EXPECT_THAT(log.TakeWarnings(), IsEmpty());
    EXPECT_EQ(Loc::Str("k"), "");
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Loc not found: k"));
    EXPECT_EQ(Loc::Optional("k"), "");
    EXPECT_THAT(log.TakeWarnings(), ElementsAre("Loc not found: k"));
}

TEST_F(Localization, ABadTableChangesNothing) {
    Add("strings\ten\nk\tgood");
    EXPECT_THROW(Add("strings\tklingon\nk\tbad"), DataError);
    EXPECT_THROW(Add("k\tbad"), DataError);
    EXPECT_EQ(Loc::Str("k"), "good");
}

TEST_F(Localization, PutsInArgumentsAndReplacesTags) {
    Add("strings\ten\nstyle_a_default\t[{0}]\nstyle_a_big\t[[{0}]]\nstyle_b_default\t({0})\nrose_1_name\tRose\nroses_"
        "chain\tRoses");
    const std::pair<std::string, std::string> cases[] = {
        {"x {0} {0} {1} {2} {} {", "x 5 5 Rose {2} {} {"},
        {R"(a\nb\u000ac)", "a\nb\nc"},
        {"<a>x</> and <a>y</>", "[x] and [y]"},
        {"<a, b>x</>", "([x])"},
        {"1 < 2 <color=#FFF>x</color> <b>y</>", "1 < 2 <color=#FFF>x</color> (y)"},
        {"<a>x", "<a>x"},
        {"<unknown>x</>!", "!"},
        {"<a>«@e:Rose_1»</>, @e: @e:Rose_1…", "[«Rose»], @e: Rose…"},
        {"@c:Roses", "Roses"},
        {"@e:Rose_1é", ""},
    };
    for (const auto& [text, shown] : cases) {
        Add("strings\ten\nk\t" + text);
        EXPECT_EQ(Loc::Str("k", 5, "@e:Rose_1"), shown) << text;
    }

    Add("strings\ten\nk\t<a>{0}</>");
    EXPECT_EQ(Loc::Str("k", "x\ny"), "<a>x\ny</>");
    StylesMap styles;
    styles["a"] = "big";
    EXPECT_EQ(Loc::Str("k", styles), "[[{0}]]");
}

TEST_F(Localization, ATagThatLeadsBackToItselfEnds) {
    Add("strings\ten\nloop_name\t.@e:loop");
    EXPECT_EQ(App::PVLoc::EntityName("Loop"), ".........@e:loop");
}

TEST_F(Localization, OnlyPicturesFallBackToEnglish) {
    Add("sprites\ten\tde\tfr\nlogo\tlogo_en\tlogo_de\t");
    manager.SetCurrentLang(Locale::de);
    EXPECT_EQ(Loc::Img("logo"), "logo_de");
    manager.SetCurrentLang(Locale::fr);
    EXPECT_EQ(Loc::Img("logo"), "logo_en");
    EXPECT_THAT(log.TakeWarnings(),
                ElementsAre("Sprite for loc fr not found: logo", "Using fallback lang for sprite, loc: logo"));
}

}  // namespace
