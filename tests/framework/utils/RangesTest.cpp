#include "framework/utils/Ranges.h"

#include <set>

#include "engine/data/Json.h"
#include "framework/utils/RandomList.h"
#include "tests/support/ErrorOf.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;

using RangesTest = FrameTest;

TEST_F(RangesTest, AWordReadsAsZeroButABadNumberThrows) {
    const std::pair<const char*, IntRange> cases[] = {
        {"2-5", {2, 5}}, {"7", {7, 7}}, {"", {0, 0}}, {"abc", {0, 0}}, {"1-2-3", {1, 2}}};
    for (const auto& [text, range] : cases) EXPECT_EQ(IntRange::Parse(text), range) << text;
    for (const char* text : {"-3", "1-x"}) EXPECT_THROW(IntRange::Parse(text), DataError) << text;
    EXPECT_EQ(ErrorOf([] { IntRange::Parse("5-2"); }), "Min cannot be greater then max");
    EXPECT_EQ(FloatRange::Parse("1.5-0.5"), FloatRange(1.5f, 0.5f));
    EXPECT_FALSE(IntRange::TryParse(""));
}

TEST_F(RangesTest, SavesHoldThemAsTexts) {
    std::vector<IntRange> whole;
    ReadJson(whole, R"(["4"," 2 : 6","",null,5])", "test");
    EXPECT_EQ(WriteJson(whole), R"(["4-4","2-6","0-0","0-0","5-5"])");
    EXPECT_THROW(ReadJson(whole, R"(["abc"])", "test"), DataError);

    std::vector<FloatRange> numbers;
    ReadJson(numbers, R"(["0,5-1,5","5-2","0.123456789"])", "test");
    EXPECT_EQ(WriteJson(numbers), R"(["0.5-1.5","5-2","0.1234568-0.1234568"])");
}

TEST_F(RangesTest, DrawsFillTheirRangeAndNeverLeaveIt) {
    std::set<int> drawn;
    for (int i = 0; i < 1000; ++i) {
        drawn.insert(IntRange(1, 3).GetRandomValue());
        // Here single precision rounds by more than one, and the width does not fit 32 bits.
        EXPECT_TRUE(
            IntRange(1'000'000'001, 1'000'000'002).Contains(XorShiftRandom::Next(1'000'000'001, 1'000'000'003)));
        EXPECT_NE(IntRange(INT32_MIN, INT32_MAX).GetRandomValue(), INT32_MAX);
    }
    EXPECT_EQ(drawn, (std::set{1, 2, 3}));
    EXPECT_EQ(IntRange(0, 10).GetLerp(0.55f), 5);
    EXPECT_EQ(IntRange(INT32_MIN, INT32_MAX).GetLerp(2), INT32_MAX);
    EXPECT_THROW(RandomUtility::Range(2, 1), std::invalid_argument);
}

TEST_F(RangesTest, WeightsDecideHowOftenAValueIsDrawn) {
    const WeightedRandomNestedList<int> lists({{{{1}}, 1}, {{{2}}, 0}, {{{3, 4}}, 3}});
    int counts[5] = {};
    for (int i = 0; i < 4000; ++i) ++counts[lists.GetRandomValue()];
    EXPECT_EQ(counts[0] + counts[2], 0);
    EXPECT_NEAR(counts[1], 1000, 120);
    EXPECT_NEAR(counts[4], 1500, 120);
    EXPECT_EQ(WeightedRandomList<int>({{7, 0}}).GetRandomValue(), 0);
    EXPECT_THROW(WeightedRandomList<int>({{1, INT32_MAX}, {2, 1}}), std::overflow_error);
}

TEST(Chance, ASeedRepeatsEverySourceWhateverTheOthersDrew) {
    const auto draws = [](std::uint64_t seed, int cosmeticDraws) {
        const Frame frame;
        Random::SetGameSeed(seed);
        for (; cosmeticDraws > 0; --cosmeticDraws) Random::Cosmetic().Next();
        return std::tuple(XorShiftRandom::Next(), RandomUtility::Value(), Random::Global().Guid());
    };
    EXPECT_EQ(draws(1, 0), draws(1, 5));
    EXPECT_NE(draws(1, 0), draws(2, 0));
}
