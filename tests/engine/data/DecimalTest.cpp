/*
 * Checks that Decimal computes in decimal digits, keeps trailing zeros as scale, and refuses text
 * or results out of its range. Results are compared as text, because == ignores the scale.
 */
#include "engine/data/Decimal.h"

#include <gtest/gtest.h>

#include "engine/data/TypeTable.h"

static Decimal D(std::string_view text) { return Decimal::Parse(text); }

TEST(Decimal, ReckonsExactlyAndKeepsItsScale) {
    // At most 28 places are kept, so 1e-40 becomes zero. Halves go to the even neighbour: 2.5
    // gives 2, and -3.555 gives -3.56.
    const std::pair<Decimal, std::string> cases[] = {
        {D("1.50"), "1.50"},
        {D(" -.05 "), "-0.05"},
        {D("1.5e3"), "1500"},
        {D("1e-40"), "0.0000000000000000000000000000"},
        {D("0.1") + D("0.20"), "0.30"},
        {D("1") - D("2.99"), "-1.99"},
        {100 * D("1.15"), "115.00"},
        {D("1.00") / 4, "0.25"},
        {100 / D("0.5"), "200"},
        {Decimal(-2) / 3, "-0.6666666666666666666666666667"},
        {Decimal(1) / 3 * (Decimal(1) / 3) * 9 + D("1e20"), "100000000000000000001.0000000"},
        {Decimal(0.1f), "0.1"},
        {D("2.5").Round(), "2"},
        {D("-3.555").Round(2), "-3.56"},
    };
    for (const auto& [number, text] : cases) EXPECT_EQ(number.ToString(), text);

    // Bringing 1e27 to the scale of 1e-27 would take 55 digits, so comparing must not depend on
    // that.
    EXPECT_TRUE(D("1.0") == 1 && D("-0.1") < 0 && D("1e27") > D("1e-27"));
    EXPECT_EQ(D("-1.9").Truncate(), -1);
    EXPECT_EQ(D("-1.1").Floor(), -2);
    EXPECT_EQ(D("1.1").Ceiling(), 2);
}

TEST(Decimal, RefusesWhatItCannotHold) {
    for (const char* text : {"", "-", ".", "1.2.3", "one", "1e", "1e29", "1e99999"})
        EXPECT_THROW(D(text), DataError) << text;
    // Values that parse can still overflow: the product would be 1e40.
    EXPECT_THROW(D("1e20") * D("1e20"), std::overflow_error);
    EXPECT_THROW(Decimal(1) / 0, std::domain_error);
}
