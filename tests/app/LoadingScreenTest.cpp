#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Label.h"
#include "framework/localization/LocSync.h"
#include "framework/persistence/PersistenceManager.h"
#include "services/summary/LoadingBlockManager.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/DialogManager.h"

using namespace App;
using namespace Orvalib;
using testing::AnyOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::MatchesRegex;
using testing::Not;

namespace {

struct LoadingScreen : GameTest {
    std::string Hint() { return Play("frames 3; labels Preloader/safe/tooltip").at(0); }
};
using PlayerSettings = LoadingScreen;

TEST_F(LoadingScreen, HoldsTheStartForItsHintAndGoesWhenTheGardenRuns) {
    EXPECT_THAT(Play("frames 3; labels Preloader"),
                ElementsAre("Isle of Dew", "15%", "Merge three of a kind and see what comes out",
                            MatchesRegex(R"(Version: [0-9.]+\.[0-9a-f]{6})")));
    Play("wait 2.9");
    EXPECT_FALSE(AppManager::resourceProvider->IsInitialized());

    driver->WaitUntil("the full bar", [] { return AppManager::instance->IsInitialized(); }, 2.5);
    EXPECT_THAT(Play("labels Preloader/bar"), ElementsAre("100%"));
    Play("frames 4");
    EXPECT_FALSE(AppManager::instance->IsLoading());
    EXPECT_THAT(Play("wait 0.2; labels Preloader"), ElementsAre("Isle of Dew"))
        << "its emblem shrinks, and its clouds part";
    Play("wait 1");
    EXPECT_FALSE(AppManager::instance->Object().FindChild("Preloader")->IsActive());
}

TEST_F(LoadingScreen, TheFirstHintsComeInOrderAndLaterOnesByChance) {
    std::set<std::string> later;
    for (int start = 0; start < 10; ++start) {
        options.seed = start;
        Start();
        const std::string hint = Hint();
        if (start < 5) EXPECT_EQ(hint, Loc::Str(fmt::format("loading_tooltip_{}", start)));
        else later.insert(hint);
    }
    EXPECT_GT(later.size(), 1u);
    EXPECT_FALSE(later.contains(""));
}

TEST_F(LoadingScreen, TheLoadingBlockStopsAnOfflineStartUnderAnAlertThatCannotBeClosed) {
    Play("frames 1");
    driver->WaitUntil("the dialogs", [] { return AppManager::dialogManager->IsInitialized(); }, 5);
    auto& block = AppManager::AddModule<LoadingBlockManager>(AppManager::instance->Object());
    block.StartRoutine(block.Init());
    Play("wait 1; key Escape; wait 1");
    EXPECT_THAT(Play("labels AlertDialog"),
                ElementsAre(Loc::Str("no_connect_loading_title"), Loc::Str("no_connect_loading_message")));
    EXPECT_FALSE(block.IsInitialized());
}

TEST_F(PlayerSettings, TheDeviceChoosesTheLanguageUntilThePlayerDoes) {
    WriteFile(data.path / "device.json", R"({"systemLanguage":"German"})");
    Hint();
    EXPECT_THAT(log.TakeInfos(), Contains("System language German, will use de"));
    EXPECT_EQ(Loc::CurrentLang(), Locale::de);

    Play("language ru; frames 1");
    Kill();
    EXPECT_EQ(Hint(), "Соедини сразу пять\u00a0— получишь две");
}

TEST_F(PlayerSettings, LabelsFollowTheLanguageAlsoThoseThatCameBeforeTheTexts) {
    const auto labelOf = [](const char* key) -> Label& {
        SceneObject& object = Frame::Current().Root().AddChild(key);
        auto& sync = object.Add<RichTextLocSync>();
        sync.key = key;
        sync.fallback = "?";
        return object.Add<Label>();
    };
    Start();
    const Label &early = labelOf("price_free"), &missing = labelOf("no_such_text");
    Play("start");
    EXPECT_EQ(early.Text(), "Free");
    EXPECT_EQ(missing.Text(), "?");
    Play("language ru");
    EXPECT_EQ(early.Text(), "Бесплатно");
}

TEST_F(PlayerSettings, TextsAndPicturesThatBringTheirOwnLanguagesFollowToo) {
    Start();
    SceneObject& object = Frame::Current().Root().AddChild("letter");
    const Label& label = object.Add<Label>();
    const SpriteRenderer& renderer = object.Add<SpriteRenderer>();
    ReadJson(object.Add<SpriteLocalizationComponent>().localizationSpriteMap, R"({"en":"mist-1","de":"mist-2"})",
             "map");
    LocalizationMap texts;
    ReadJson(texts, R"({"en":"Hello","de":"Hallo"})", "texts");
    object.Add<RichTextLocMapSync>().SetLocMap(texts);

    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"en", "Hello", "mist-1"}, {"de", "Hallo", "mist-2"}, {"fr", "", "mist-2"}};
    for (const auto& [language, text, picture] : cases) {
        Play(fmt::format("language {}; frames 1", language));
        EXPECT_EQ(label.Text(), text);
        EXPECT_TRUE(renderer.sprite == Sprite(picture)) << language;
    }
}

TEST_F(PlayerSettings, SavedSwitchesLieOverTheDefaults) {
    using enum SettingType;
    Play("frames 1");
    Settings old{.currentLocalization = Locale::fr};
    old.gameSettings[MusicSwitch] = false;
    PersistenceManager::Save(old, PKey::Create("Settings", PKey::Type::Game), true);
    Start();
    AppManager::settingsManager->UpdateBoolButtonState(PreferMergeFive, true);
    AppManager::settingsManager->UpdateBoolButtonState(Language, true);

    Start();
    std::vector<SettingType> on;
    const Subscription loaded =
        AppManager::settingsManager->onSettingsLoaded.Subscribe([&](SettingType type, bool state) {
            if (state) on.push_back(type);
        });
    Play("frames 1");
    EXPECT_THAT(on, IsSupersetOf({SoundSwitch, PreferMergeFive, NotificationsEnabled}));
    EXPECT_THAT(on, Not(Contains(AnyOf(MusicSwitch, ChainMergeAvailable, OverlapOnlyMerge, TapConfirmation))));
    EXPECT_FALSE(AppManager::settingsManager->TryGetBoolSettingValue(Language));
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Setting Language doesn't exist"));
}

}  // namespace
