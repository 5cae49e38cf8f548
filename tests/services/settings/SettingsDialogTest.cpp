#include "services/settings/SettingsDialog.h"

#include "engine/device/Clipboard.h"
#include "engine/device/Desktop.h"
#include "framework/GameConfig.h"
#include "game/player/ProfileManager.h"
#include "tests/support/HudTest.h"

using namespace App;
using testing::Contains;
using testing::ElementsAre;

namespace {

using SettingsDialogTest = HudTest;

bool IsOn(SettingType type) { return AppManager::settingsManager->TryGetBoolSettingValue(type); }

TEST_F(SettingsDialogTest, SwitchesAndLanguageChangeAtOnceAndSurviveARestart) {
    Play("click settings/button; wait 0.4; click musicButton; click languageButton; wait 0.4; click de");
    EXPECT_FALSE(IsOn(SettingType::MusicSwitch));
    EXPECT_THAT(Play("labels SettingsDialog"), Contains("Einstellungen"));
    EXPECT_THAT(Play("key Escape; dialogs"), ElementsAre("SettingsDialog"));
    EXPECT_THAT(Play("wait 0.4; key Escape; dialogs"), ElementsAre(""));

    Start();
    EXPECT_THAT(Play("dialog SettingsDialog; labels musicButton"), ElementsAre("Aus", "Musik"));
}

TEST_F(SettingsDialogTest, TheControlsOpenAfterThreeLevelsWithABadgeThatGoesForGood) {
    EXPECT_THAT(Play("dialog SettingsDialog; click controlsTabButton; labels Controls"),
                ElementsAre("Win three levels to open this."));
    AppManager::profile->SetLevelsProgress(3);
    Play("key Escape; garden; wait 1");
    EXPECT_TRUE(Part("settings/button/badge").IsActive());

    Play("dialog SettingsDialog; click controlsTabButton; wait 0.1; click tapConfirm; key Escape; garden; wait 1");
    EXPECT_TRUE(IsOn(SettingType::TapConfirmation));
    EXPECT_FALSE(Part("settings/button/badge").IsActive());
}

TEST_F(SettingsDialogTest, ItCopiesThePlayersNumberAndOpensOnlyWebPages) {
    Play("dialog SettingsDialog");
    AppManager::profile->SetUserId("4821");
    EXPECT_THAT(Play("click copyIdButton; labels copyIdButton; wait 1.1; labels copyIdButton"),
                ElementsAre("Copied", "Copy"));
    EXPECT_EQ(Clipboard::Text(), "4821");

    Play("click PrivacyPolicyButton");
    for (const char* url : {"file:///etc/passwd", "--help", "javascript:alert(1)", "https://a.example/ -x", ""})
        EXPECT_FALSE(Desktop::OpenUrl(url)) << url;
    EXPECT_EQ(log.TakeErrors().size(), 5);
    EXPECT_THAT(Desktop::OpenedUrls(), ElementsAre(Orvalib::GameConfig::buildConfig.privacyPolicyUrl));

    Desktop::NoBrowserEvent().Raise("https://a.example/terms");
    EXPECT_THAT(Play("wait 0.5; labels AlertDialog"), Contains("https://a.example/terms"));
}

}  // namespace
