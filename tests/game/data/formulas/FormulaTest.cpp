#include <fmt/format.h>

#include "engine/data/Json.h"
#include "game/data/formulas/DropFormula.h"
#include "tests/fixtures/Allocations.h"
#include "tests/support/FrameTest.h"

using namespace Game;

namespace {

using FormulaTest = FrameTest;

std::string Tree(const Formula::Node& node) {
    std::vector<std::string> options;
    for (const Formula::Node& option : node.options) options.push_back(Tree(option));
    std::string text = options.empty() ? node.product.Text() : fmt::format("[{}]", fmt::join(options, " "));
    if (node.count != 1) text += fmt::format("*{}", node.count);
    if (node.probability != 1) text += fmt::format(":{}", node.probability);
    return node.percent ? text + '%' : text;
}

TEST_F(FormulaTest, ReadsAsFarAsTheTextMakesSense) {
    const struct {
        const char *text, *tree;
        bool wellFormed;
    } cases[] = {
        {" a, b ", "[a b]", true},
        {"a:30%,b:2,c*3", "[a:30% b:2 c*3]", true},
        {"(a,b):50%", "[a b]:50%", true},
        {"a,(b,c)*2:5,d", "[a [b c]*2:5 d]", true},
        {"a%b", "[ab%]", true},
        {"(a),b", "[a]", false},
        {"(a)b", "[a]", false},
        {"(a", "[a]", false},
        {"a)", "[a]", false},
        {"a*2b", "[a]", false},
        {"a,,b", "[a ]", false},
        {"c,(a*2x,b),d", "[c [a]]", false},
    };
    for (const auto& [text, tree, wellFormed] : cases) {
        const Formula formula(text);
        EXPECT_EQ(Tree(formula.Root()), tree) << text;
        EXPECT_EQ(formula.IsWellFormed(), wellFormed) << text;
    }
}

TEST_F(FormulaTest, RefusesMissingNumbersAndWhatIsBeyondTheLimits) {
    const std::string texts[] = {"a*",
                                 "a:,b",
                                 "a*99999999999",
                                 "((a*1000)*1000)*1000",
                                 "((a*0)*2000000000)",
                                 "a:2000000000,b:2000000000",
                                 std::string(5000, '('),
                                 std::string(20'000, 'a')};
    for (const std::string& text : texts) EXPECT_THROW(Formula{text}, DataError) << text.substr(0, 30);
}

TEST_F(FormulaTest, RollsComeOutAtTheOddsOfTheText) {
    const struct {
        const char* text;
        double a, b;  // a roll, on average
    } cases[] = {
        {"a:3,b", 0.75, 0.25},
        {"a:0,b", 0, 1},
        {"a*3", 3, 0},
        {"(a,b)*0", 0, 0},
        {"a:33%,b", 1. / 3, 1},
        {"a:99%,b:0%", 1, 0},
        {"(a:66%,b)*2", 4. / 3, 2},
        {"(a,b):33%", 1. / 6, 1. / 6},
        {"a,,b", 0.5, 0},
        {"()", 0, 0},
    };
    constexpr int rolls = 4000;
    for (const auto& [text, a, b] : cases) {
        const DropFormula formula(text);
        EntityTypeList drops;
        for (int roll = 0; roll < rolls; ++roll) formula.GenerateResult(drops);
        std::map<std::string, double> told;
        for (const auto& [product, count] : formula.ExpectedCounts()) told[product.Text()] = count;
        for (const auto& [type, expected] : {std::pair("a", a), std::pair("b", b)}) {
            const double seen = static_cast<double>(std::ranges::count(drops, EntityType(type))) / rolls;
            EXPECT_NEAR(seen, expected, expected == std::floor(expected) ? 0 : 0.04) << text << ' ' << type;
            EXPECT_NEAR(told[type], expected, 1e-9) << text << ' ' << type;
        }
    }
}

TEST_F(FormulaTest, WhatPercentOptionsGiveIsAdditionalAndComesFirst) {
    const DropFormula formula("a,(b*2):100%");
    EntityTypeList main, additional;
    formula.GenerateResult(main, additional);
    EXPECT_EQ(main, EntityTypeList{"a"});
    EXPECT_EQ(additional, (EntityTypeList{"b", "b"}));
    EXPECT_EQ(formula.GenerateResult(), (EntityTypeList{"b", "b", "a"}));

    main.clear(), additional.clear();
    EXPECT_EQ(Allocations::During([&] { formula.GenerateResult(main, additional); }).count, 0u);
}

TEST_F(FormulaTest, ListsEachPossibleProductOnce) {
    const DropFormula formula("(z*0,a,(b,a):5%,c*2:0)");
    EXPECT_EQ(formula.GetAllPossibleProducts(), (EntityTypeList{"a", "b", "c"}));
    EXPECT_EQ(formula.GetPreview(), "a");
    EXPECT_FALSE(DropFormula().GetPreview());
}

TEST_F(FormulaTest, IsSavedAsItsText) {
    std::vector<DropFormula> formulas;
    ReadJson(formulas, R"([" a, b*2", null, 7])", "test");
    EXPECT_EQ(WriteJson(formulas), R"x(["(a,b*2)","","(7)"])x");
    EXPECT_TRUE(formulas[1].GenerateResult().empty());
}

TEST_F(FormulaTest, AKeeperNeverDrawsATaskOfTheBlacklist) {
    using enum FreeBehaviourTask;
    const auto formula = FreeBehaviourFormula::Create("Harvest:50,none:50,(fly),construct:100%");
    std::vector<FreeBehaviourTask> tasks;
    for (int roll = 0; roll < 20; ++roll) formula.GenerateResult(tasks, harvest | construct);
    formula.GenerateResult(tasks, any);
    EXPECT_EQ(tasks, std::vector(20, fly));
    EXPECT_THROW(FreeBehaviourFormula::Create("harvest,dance"), DataError);
}

}  // namespace
