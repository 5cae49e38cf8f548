#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/core/Math.h"
#include "engine/data/OrderedMap.h"

struct Mix_Chunk;
struct _Mix_Music;

// The loudspeakers. Short clips are unpacked at their first use and kept; one long clip at a time is streamed.
class SoundDevice {
public:
    SoundDevice();  // throws std::runtime_error when there are none
    SoundDevice(const SoundDevice&) = delete;
    ~SoundDevice();

    // Returns the channel that plays the clip; -1 when all are busy.
    int Play(AudioClip clip, bool loops, Vector2 gain);
    void SetGain(int channel, Vector2 gain);
    void Stop(int channel);
    void SetPaused(bool paused);

private:
    int Stream(AudioClip clip, bool loops, Vector2 gain);
    Mix_Chunk* Unpacked(AudioClip clip);

    OrderedMap<const void*, Mix_Chunk*> chunks;  // by their bytes: downloaded content may replace a clip
    _Mix_Music* stream = nullptr;
};
