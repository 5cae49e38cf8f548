#include "engine/device/DeviceRecord.h"

#include "tests/support/DeviceTest.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Account {
    int purchases = 0;
    FIELDS(Account, purchases)
};

using AccountRecord = DeviceRecord<Account>;

}  // namespace

using DeviceRecordTest = DeviceTest;

TEST_F(DeviceRecordTest, IsThereAgainAfterARestart) {
    EXPECT_TRUE(AccountRecord("account.json").Keep({3}));
    EXPECT_EQ(AccountRecord("account.json")->purchases, 3);
}

TEST_F(DeviceRecordTest, ADamagedFileIsKeptAsideAndTheRecordBeginsAnew) {
    WriteFile(data.path / "account.json", R"({"purchases": 3)");
    EXPECT_EQ(AccountRecord("account.json")->purchases, 0);
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("account.json")));
    EXPECT_THAT(log.TakeWarnings(), ElementsAre(HasSubstr("unreadable/account_json-")));
}

TEST_F(DeviceRecordTest, StaysAsItWasWhenTheDiskRefusesTheChange) {
    AccountRecord record("missing-folder/account.json");
    EXPECT_FALSE(record.Keep({3}));
    EXPECT_EQ(record->purchases, 0);
    EXPECT_EQ(log.TakeErrors().size(), 1u);
}
