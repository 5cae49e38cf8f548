#include "app/Program.h"

#include <SDL.h>

#include "engine/device/Device.h"
#include "framework/utils/TimeTools.h"
#include "tests/fixtures/FullDisk.h"
#include "tests/support/GameTest.h"

namespace {

void Report(SDL_WindowEventID happened) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = happened;
    SDL_PushEvent(&event);
}

struct ProgramInWindow : testing::Test {
    ProgramInWindow() {
        setenv("SDL_VIDEODRIVER", "offscreen", true);
        setenv("SDL_AUDIODRIVER", "dummy", true);
        program.emplace(App::LaunchOptions{.data = data.path, .offline = true, .window = true});
    }

    const TempFolder data;
    std::optional<App::Program> program;
};

TEST_F(ProgramInWindow, StandsStillWhileItIsMinimised) {
    std::optional<std::int64_t> framesBefore;
    const Subscription focus = program->frame.FocusEvent.Subscribe([&](bool focused) {
        if (!focused) {
            framesBefore = clocks.frameCount;
            return Report(SDL_WINDOWEVENT_RESTORED);
        }
        EXPECT_EQ(clocks.frameCount, framesBefore);
        program->frame.quitRequested = true;
    });
    Report(SDL_WINDOWEVENT_MINIMIZED);
    program->Run();
    EXPECT_TRUE(framesBefore);
}

TEST_F(ProgramInWindow, TakesTheSleepOfTheComputerForATimeInTheBackground) {
    int frames = 0;
    std::vector<bool> pauses;
    Subscriptions listening;
    listening += program->frame.PauseEvent.Subscribe([&](bool paused) { pauses.push_back(paused); });
    listening += program->frame.DrawEvent.Subscribe([&] {
        if (++frames == 2) pauses.clear(), clocks.unixTime = clocks.unixTime - 3'600'000;
        program->frame.quitRequested = frames == 4;
    });
    program->Run();
    EXPECT_THAT(pauses, testing::IsSupersetOf({true, false}));
}

TEST_F(ProgramInWindow, GoesOnAfterANightWithANewGame) {
    bool isNewGame = false;
    Subscriptions listening;
    listening += program->frame.DrawEvent.Subscribe([] { clocks.unixTime = clocks.unixTime - 6 * 3'600'000; });
    listening += program->frame.QuitEvent.Subscribe([&] {
        isNewGame = true;
        SDL_Event quit{.type = SDL_QUIT};
        SDL_PushEvent(&quit);
    });
    program->Run();
    EXPECT_TRUE(isNewGame);
}

TEST_F(GameTest, StartsAnewAfterANightUnlessTheDiskRefusesWhatItHolds) {
    const auto startsAnewAfter = [this](int hours) {
        Device::GoToBackground();
        driver->program.ReturnAt(clocks.unixTime + hours * Orvalib::TimeTools::HOUR);
        return clocks.frameCount == 0;
    };
    Play("start; wallet Coin 7");
    EXPECT_FALSE(startsAnewAfter(4));
    {
        const FullDisk full(0);
        Play("wallet Coin 8; wait 1");
        EXPECT_FALSE(startsAnewAfter(6));
    }
    log.TakeErrors();
    EXPECT_TRUE(startsAnewAfter(6));
    EXPECT_THAT(Play("start; wallet Coin"), testing::ElementsAre("8"));
}

}  // namespace
