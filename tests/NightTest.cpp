#include "app/VirtualClock.h"
#include "engine/data/Json.h"
#include "engine/device/Device.h"
#include "framework/utils/TimeTools.h"
#include "game/player/CurrencyManager.h"
#include "tests/player/Holdings.h"
#include "tests/services/PostTest.h"

namespace {

// What the player is doing as they put the phone away.
struct Evening {
    friend void PrintTo(const Evening& evening, std::ostream* out) { *out << evening.name; }

    std::string name;
    std::string script;
    bool teaches = false;
};

const Evening evenings[] = {
    {"Lesson", "wait 20", true},
    {"Level", "level 1; wait 2; spawn Shell_0 0 0 3; wait 1"},
    {"Race", "profile LevelsProgress 3; level time_level_1; wait 6"},
    {"Island", "event-qualify october; away 172800; island; wait 1; spawn Chestnut_0 0 0 3; wait 1"},
    {"Drag", "spawn Shell_0 0 0; wait 1; carry 0 0 1 1"},
    {"Merge", "sweep; spawn Shell_0 0 0 3; wait 1; dragcell 0 0 1 0; frames 2"},
    {"QuestionOfTheStore", "buy gems_3; wait 0.5"},
    {"PaidAtTheStore", "store slow 5; buy gems_3; store yes"},
    {"RewardCards", "level 1; quest-done main; wait 3; key Escape; frames 1; key Escape; wait 3"},
    {"Letter", "wait 1; click mail/button; wait 1"},
};

struct NightTest : PostTest, testing::WithParamInterface<Evening> {
    // What they have and see the next morning.
    Lines Return(bool isKilled) {
        Quit();
        if (GetParam().teaches && !isKilled) options.config.insert(1, R"("tutorial": true, )");
        options.data = data.path / (isKilled ? "killed" : "kept");
        create_directories(options.data);
        Play("start; " + GetParam().script);
        const Holdings before = Holdings::OfProfile();
        if (isKilled) {
            const UnixMoment morning = clocks.unixTime + 8 * Orvalib::TimeTools::HOUR;
            Device::GoToBackground();
            Kill();
            App::VirtualClock::SetStart(options.data, morning);
        } else {
            Play("away 28800");
        }
        Lines seen = Play("start; wait 2; stage; dialogs");
        seen.push_back(Holdings::Tell(before.ChangesTo(Holdings::OfProfile())));
        seen.push_back(WriteJson(Holdings::OfWorld()));
        return seen;
    }
};

TEST_P(NightTest, EndsWhereANewStartWould) { EXPECT_EQ(Return(false), Return(true)); }
INSTANTIATE_TEST_SUITE_P(After, NightTest, testing::ValuesIn(evenings), [](const auto& row) { return row.param.name; });

TEST_F(PostTest, AnIslandThatEndsOverNightTakesItsStatuesFromThePurse) {
    const auto limit = [] { return App::AppManager::currency->GetStorage("Coin").Read().MaxAmount(); };
    Play("start; event-qualify october; away 172800");
    const int before = limit();
    Play("island; spawn Statue_4 0 0; wait 3");
    EXPECT_GT(limit(), before);
    EXPECT_THAT(Play("away 2600000; stage; frames 2"), testing::ElementsAre("Garden Garden"));
    EXPECT_EQ(limit(), before);
}

}  // namespace
