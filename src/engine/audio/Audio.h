#pragma once

#include <memory>
#include <vector>

#include "engine/audio/AudioClip.h"
#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Math.h"

class AudioSource;
class Frame;
class SoundDevice;

// All that sounds in the running game. Sounds take their time on the real clock whether or not a device plays them, so
// a silent game behaves like any other.
class Audio {
public:
    struct Voice {
        Ref<AudioSource> source;
        AudioClip clip;
        float volume = 1;
        bool loops = false;
        bool isOneShot = false;

        RealMoment end;
        Vector2 gain{};    // of the left and the right loudspeaker
        int channel = -1;  // of the device, if that plays it
    };

    explicit Audio(Frame& frame);
    ~Audio();
    static Audio& Current();

    // Without a sound device this says so in the log, and the game stays silent.
    void OpenDevice();
    bool HasDevice() const { return device != nullptr; }

    const std::vector<Voice>& Voices() const { return voices; }
    Event<AudioClip> StartedEvent;

    // ---- For sources ----

    enum class Sounds { OwnClip, All };
    void Start(Voice voice);
    void Stop(const AudioSource& source, Sounds sounds);
    bool IsPlaying(const AudioSource& source) const;

private:
    void Update();
    template <class Predicate>
    void End(Predicate ends);

    std::vector<Voice> voices;
    std::unique_ptr<SoundDevice> device;
    Subscriptions subscriptions;
};
