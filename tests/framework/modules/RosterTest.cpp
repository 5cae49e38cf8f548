#include "framework/modules/Roster.h"

#include "tests/engine/core/CoreTest.h"

namespace {

using RosterTest = CoreTest;

TEST_F(RosterTest, KeepsTheOrderOfItsListAndNamesWhatIsOnlyListedOrOnlyEnrolled) {
    Orvalib::Roster<int> roster{"Order.cpp", "ENROL"};
    const std::source_location here = std::source_location::current();
    roster.enrolled["sound"] = {1, here};
    roster.enrolled["stray"] = {2, here};
    roster.enrolled["saves"] = {3, here};
    constexpr std::string_view list[] = {"saves", "forgotten", "sound"};

    std::vector<int> visited;
    roster.ForEachIn(list, [&](std::string_view, int entry) { visited.push_back(entry); });

    EXPECT_EQ(visited, (std::vector{3, 1}));
    EXPECT_EQ(log.TakeErrors(),
              (Lines{"Order.cpp names forgotten, but no ENROL does",
                     fmt::format("tests/framework/modules/RosterTest.cpp:{}: stray has no place in Order.cpp",
                                 here.line())}));
}

}  // namespace
