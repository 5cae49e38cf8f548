#pragma once

#include "app/LaunchOptions.h"
#include "app/LocalBackend.h"
#include "engine/core/Frame.h"

namespace App {

// The game from its start to its end: it opens the devices, loads the first scene and steps the frames. With a window
// it runs on the device's clock; without one on the virtual clock, as fast as it can.
class Program {
public:
    static constexpr double virtualFrameTime = 1.0 / 60;

    explicit Program(LaunchOptions options);

    // Runs frames until the player quits or the picture is taken.
    void Run();
    // Lets this much virtual time pass, in whole frames.
    void Advance(double seconds);
    // So many frames of that length pass as one: with 6, the device shows 10 frames a second.
    int framesAtOnce = 1;
    // Runs one frame of virtual time. If the frame refuses the content or asks for a Restart, the game is restarted
    // before this returns.
    void Step(double seconds);
    // Brings the game back from the background. After a night it starts anew.
    void ReturnAt(UnixMoment now);

    const LaunchOptions options;
    bool givesConsent = !options.picture.empty();  // on virtual time, in place of the player
    std::optional<LocalBackend> localBackend;      // if the game has started one
    Frame frame;

private:
    std::int64_t framesDue = 0;

    void StartGame(bool asNewPlayer = false);
    void ShowLoadingScreen();
    void RestartIfAsked();
    void StartAnew(UnixMoment now);
    void OpenDevice();
    void Configure();
    void StartLocalBackend();
    void RunInRealTime();
};

}  // namespace App
