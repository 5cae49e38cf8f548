#include "framework/utils/SmartFlag.h"

#include "tests/support/FrameTest.h"

using SmartFlagTest = FrameTest;

TEST_F(SmartFlagTest, StaysSetUntilItsLastOwnerLetsGo) {
    App::SmartFlag flag;
    std::vector<bool> heard;
    const Subscription listening = flag.UpdateEvent().Subscribe([&](bool value) { heard.push_back(value); });
    int first, second, stranger;
    flag.SetValue(true, &first);
    flag.SetValue(true, &second);
    flag.SetValue(false, &stranger);
    flag.ClearValue(&first);
    EXPECT_TRUE(flag.GetValue());
    flag.ClearValue(&second);
    EXPECT_EQ(heard, (std::vector{true, false}));
}
