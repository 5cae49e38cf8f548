#include "game/views/sound/SoundManager.h"

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/animation/Animator.h"
#include "engine/audio/Audio.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "game/views/sound/MergeSounds.h"
#include "game/views/sound/StateSounds.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/support/GameTest.h"

using namespace Game;
using namespace testing;
using App::SettingType;

namespace {

struct Sounds : GameTest {
    Sounds() {
        Play("start; frames 2");
        listening = Audio::Current().StartedEvent.Subscribe([this](AudioClip clip) { heard.push_back(clip.Text()); });
    }

    Lines Heard() { return std::exchange(heard, {}); }
    static void Switch(SettingType type, bool on) { App::AppManager::settingsManager->UpdateBoolButtonState(type, on); }

    Lines heard;
    Subscription listening;
};

TEST_F(Sounds, AreThinnedOutAndLoopUntilTheirHandleGoes) {
    SoundManager::playSfx(Sfx::ui_button, true);
    SoundManager::playSfx(Sfx::ui_window_open, true);
    SoundManager::playSfx(SfxN::sfx_dew, 99);
    for (int cell = 0; cell < 5; ++cell) SoundManager::playSfx(Sfx::sfx_heal_full, Vector3(cell, 0, 0));
    SoundManager::playSfx(Sfx::none);
    Play("frames 2");
    EXPECT_THAT(Heard(), ElementsAre("sfx_dew_6", StartsWith("sfx_heal_full"), StartsWith("ui_window_open")));

    {
        const SoundLoop loop = SoundManager::PlayStackLoop(SfxN::sfx_creature_building_start, Vector3());
        driver->WaitUntil("four clips", [this] { return heard.size() == 4; }, 10);
    }
    Play(fmt::format("wait {}", SoundManager::GetSoundLength(SfxN::sfx_creature_building_start, 0) + 0.1f));
    EXPECT_THAT(Heard(), ElementsAre(EndsWith("_1"), EndsWith("_2"), EndsWith("_3"), EndsWith("_1")));
    const SoundLoop next = SoundManager::PlayStackLoop(SfxN::sfx_creature_building_start, Vector3());
    EXPECT_THAT(Heard(), ElementsAre(EndsWith("_2"))) << "the next work begins with another sound";
    const SoundLoop beside = SoundManager::PlayStackLoop(SfxN::sfx_creature_building_start, Vector3());
    EXPECT_THAT(Heard(), IsEmpty()) << "two that begin together do not sound in unison";
    driver->WaitUntil("both", [this] { return heard.size() == 4; }, 10);
}

TEST_F(Sounds, OfManyNewsAreOneJingleAndTicks) {
    const auto news = [] { SoundManager::PlayNews(Sfx::sfx_new_item_alert, Sfx::sfx_new_item_tick); };
    const auto isTick = StartsWith("sfx_new_item_tick");
    for (int found = 0; found < 3; ++found) {
        news();
        news();  // in the same frame, so that one of the two is enough
        Play("wait 0.1");
    }
    EXPECT_THAT(Heard(), ElementsAre("sfx_new_item_alert", isTick, isTick, isTick));
    Play("wait 2");
    news();
    EXPECT_THAT(Heard(), ElementsAre("sfx_new_item_alert"));
}

TEST_F(Sounds, OfAStateAreHeardWhenItIsEntered) {
    SceneObject& thing =
        App::ResourcesProvider::EntityViewFactory->CreateView("Rock_0", Frame::Current().Root()).Object();
    Animator& animator = *thing.Get<Animator>();
    thing.Add<StateSounds>().sounds["Attention"] = Sfx::sfx_wrong;
    for (const auto& [state, sounds] : {std::pair("TapExtract", Lines{}), {"Attention", Lines{"sfx_wrong"}}}) {
        animator.SetTrigger(state);
        Play("wait 1");
        EXPECT_EQ(Heard(), sounds) << state;
    }
}

TEST_F(Sounds, FollowThePlayersSwitchesAndTheStage) {
    Switch(SettingType::SoundSwitch, false);
    SoundManager::playSfx(Sfx::ui_button);
    SoundManager::playSfx(Sfx::sfx_wrong, Vector3());
    EXPECT_FALSE(SoundManager::PlayOneLoopingClip(Sfx::sfx_coin_count, 0.1f).Playing());
    Play("level 1; wait 1");
    EXPECT_THAT(Heard(), ElementsAre("music_level"));

    Switch(SettingType::MusicSwitch, false);
    EXPECT_THAT(Audio::Current().Voices(), IsEmpty());
    Play("island; wait 1");
    EXPECT_THAT(Heard(), IsEmpty());
    Switch(SettingType::MusicSwitch, true);
    EXPECT_THAT(Heard(), ElementsAre("music_event"));
}

struct MergeSounds : FrameTest {
    // The variants of all merges along a chain of six; M is the sound of a currency's last merge.
    std::string Tune(MergeSoundType type, int variants, const std::string& currency = "") {
        chain.mergeSoundType = type;
        std::string tune;
        for (int level = 0; level < 5; ++level) {
            chain.entities[level]->currencySourceType = currency;
            const auto sound = MergeSoundManager::GetMergeSound(chain, variants, chain.GetTypeByIndex(level),
                                                                chain.GetTypeByIndex(level + 1));
            if (sound) tune += sound->name == chain.mergeSound ? std::to_string(sound->index) : "M";
        }
        return tune;
    }

    MadeUpCatalogue catalogue;
    GameEntityChain& chain = catalogue.AddChain("Things", {"a", "b", "c", "d", "e", "f"});
};

TEST_F(MergeSounds, ChangeAlongTheChainByItsRule) {
    using enum MergeSoundType;
    EXPECT_EQ(Tune(ChainRecurring, 3), "01201");
    EXPECT_EQ(Tune(ChainRecurring, 0), "");
    EXPECT_EQ(Tune(ChainStretchable, 3), "00112");
    EXPECT_EQ(Tune(ChainStretchable, 9), "01234");
    EXPECT_EQ(Tune(ChainCurrencyAlternating, 2, "Coin"), "0101M");
    EXPECT_EQ(Tune(ChainCurrencyAlternating, 2, "Gem"), "01010");
    EXPECT_EQ(Tune(ChainCurrencyAlternating, 2, "Chestnut"), "01010");
}

}  // namespace
