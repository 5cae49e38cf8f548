#include "engine/audio/Audio.h"
#include "tests/driver/Driver.h"

namespace {

struct SoundLog {
    Subscription listening;
};

void Listen(Driver& driver, const Arguments&) {
    driver.program.frame.Room<SoundLog>().listening = Audio::Current().StartedEvent.Subscribe(
        [&driver](AudioClip clip) { driver.Print("{:.2f} sound {}", clocks.real.value, clip.Text()); });
}

const DriverCommands commands{{"listen", "prints every sound that starts from now on", Listen}};

}  // namespace
