#include "engine/device/Preferences.h"

#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "tests/support/DeviceTest.h"

namespace fs = std::filesystem;
using namespace std::string_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

using PreferencesTest = DeviceTest;

TEST_F(PreferencesTest, KeepsWhatIsSetAndForgetsWhatIsDeleted) {
    const std::string odd = "'; DROP TABLE preferences; --\0\xff"s;
    Preferences::Current().SetString(odd, odd);
    Preferences::Current().SetString("empty", "");
    Preferences::Current().SetInt("number", -7);
    Preferences::Current().SetInt("gone", 1);
    Step();
    Preferences::Current().DeleteKey("gone");
    Restart();

    const Preferences& store = Preferences::Current();
    EXPECT_EQ(store.GetString(odd), odd);
    EXPECT_TRUE(store.HasKey("empty"));
    EXPECT_EQ(store.GetInt("number"), -7);
    EXPECT_EQ(store.GetInt("gone", 3), 3);
}

TEST_F(PreferencesTest, OnlyItsOwnerCanReadItAndOnlyOneGameUsesIt) {
    Preferences::Current().SetString("Token", "secret");
    Step();
    for (const char* name : {"preferences.db", "preferences.db-wal"})
        EXPECT_EQ(fs::status(data.path / name).permissions(), fs::perms::owner_read | fs::perms::owner_write) << name;
    EXPECT_THAT([&] { Preferences second(*frame); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("Another game")));
}

TEST_F(PreferencesTest, ADamagedStoreIsKeptAsideAndANewOneBegun) {
    const std::string damage(5000, 'x');
    WriteFile(data.path / "preferences.db", damage);
    Preferences::Current().SetInt("number", 1);
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("cannot be read")));
    EXPECT_THAT(log.TakeWarnings(), Contains(HasSubstr("unreadable/preferences-1.db")));
    EXPECT_EQ(ReadFile(data.path / "unreadable/preferences-1.db"), damage);
    Restart();
    EXPECT_EQ(Preferences::Current().GetInt("number"), 1);
}

TEST_F(PreferencesTest, TheDeviceKeepsItsIdAndBelievesItsSettingsFile) {
    Device::Current().Detect();
    const std::string id = Device::Current().deviceUniqueIdentifier;
    Restart();
    Device::Current().Detect();
    EXPECT_EQ(Device::Current().deviceUniqueIdentifier, id);

    WriteFile(data.path / "device.json", R"({"systemLanguage": "Turkish"})");
    Device::Current().Detect();
    EXPECT_EQ(Device::Current().systemLanguage, SystemLanguage::Turkish);
}
