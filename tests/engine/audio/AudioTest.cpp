/*
 * Checks which voices a source starts, how long they last and how loud they are, then that sound
 * really reaches an output device. The fixture's tests read the state of the voices while frames
 * are stepped, and one of them makes opening the device fail on purpose. The last test opens SDL's
 * disk driver and waits in real time for its recording. The driver is chosen through an
 * environment variable, which has to be set before OpenDevice and cleared afterwards so that it
 * does not reach later tests.
 */
#include "engine/audio/Audio.h"

#include <cstdlib>
#include <thread>

#include "engine/audio/AudioSource.h"
#include "engine/device/Files.h"
#include "engine/render/Camera.h"
#include "tests/fixtures/TempFolder.h"
#include "tests/support/FrameTest.h"

namespace {

struct AudioTest : FrameTest {
    ~AudioTest() override { unsetenv("SDL_AUDIODRIVER"); }

    Audio& audio = Audio::Current();
    AudioSource& source = object.Add<AudioSource>();
    const AudioClip tap = "sfx_coin_tap";
};

TEST_F(AudioTest, WithoutADeviceSoundsStillTakeTheirTime) {
    setenv("SDL_AUDIODRIVER", "none of them", 1);
    audio.OpenDevice();
    EXPECT_FALSE(audio.HasDevice());

    source.PlayOneShot("no such sound");
    EXPECT_FALSE(source.IsPlaying());
    // Asserted rather than expected, because the waits below are computed from this length.
    ASSERT_NEAR(tap.Length(), 0.633, 0.01);
    source.PlayOneShot(tap);
    Wait(tap.Length() - 0.05);
    EXPECT_TRUE(source.IsPlaying());
    Wait(0.1);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioTest, ALoopGoesOnUntilItsSourceDoesNot) {
    source.clip = tap;
    source.loop = true;
    source.PlayOneShot(tap);
    source.Play();
    source.Play();
    EXPECT_EQ(audio.Voices().size(), 2u) << "playing again replaces its own clip, not the one-shot";
    // Long enough for the one-shot of about 0.63 seconds to end, while the loop remains.
    Wait(5);
    EXPECT_EQ(audio.Voices().size(), 1u);
    object.SetActive(false);
    // An inactive source starts nothing, so the list stays empty.
    source.Play();
    EXPECT_TRUE(audio.Voices().empty());
}

TEST_F(AudioTest, APositionalSoundFollowsItsObject) {
    const Camera& camera = frame.Root().AddChild("camera").Add<Camera>();
    source.clip = tap;
    // Looping keeps the voice alive, so that Voices()[0] exists at each place.
    source.loop = source.positional = true;
    source.volume = 0.5f;
    source.Play();
    // At the centre both channels get the volume of 0.5. At the right edge the first one drops to
    // half of that, and far outside the view both are silent.
    const std::pair<Vector2, Vector2> gainByPlace[] = {
        {{0.5f, 0.5f}, {0.5f, 0.5f}}, {{1, 0.5f}, {0.25f, 0.5f}}, {{0.5f, 3}, {0, 0}}};
    for (const auto& [place, gain] : gainByPlace) {
        object.localPosition = {camera.ViewportToWorld(place), 0};
        Step();
        EXPECT_LT(glm::distance(audio.Voices()[0].gain, gain), 1e-4) << place.x << ", " << place.y;
    }
}

// SDL's device that writes to a file stands in for the loudspeakers.
TEST(SoundDevice, PlaysSoundsAndStreamsMusic) {
    for (const char* name : {"sfx_coin_tap", "music_garden"}) {
        const TempFolder folder;
        const auto recording = folder.path / "heard.raw";
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", recording.c_str(), 1);
        const LogCapture log;
        Frame frame;
        Audio::Current().OpenDevice();
        unsetenv("SDL_AUDIODRIVER");
        frame.Root().AddChild("source").Add<AudioSource>().PlayOneShot(name);

        // Silence is recorded as zero bytes, so any other byte proves that sound came through.
        const auto isHeard = [&] { return ReadFile(recording).find_first_not_of('\0') != std::string::npos; };
        // Gives up after 3000 * 20 ms, one minute, but goes on as soon as something is heard.
        for (int patience = 3000; patience > 0 && !isHeard(); --patience)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_TRUE(isHeard()) << name;
    }
}

}  // namespace
