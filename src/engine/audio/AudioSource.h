#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/core/Object.h"
#include "engine/data/Types.h"

// Where sound comes from. It plays its own clip, and any number of one-shots over it. All of that ends when the source
// is stopped, switched off or destroyed.
class AudioSource : public Component {
public:
    AudioClip clip;
    bool loop = false;
    bool playOnEnable = false;
    float volume = 1;
    bool positional = false;  // heard from its side of the screen, and fainter from beyond it

    void Play();  // its clip, from the beginning
    void PlayOneShot(AudioClip shot, float volumeScale = 1);
    void Stop();
    bool IsPlaying() const;

    void OnEnabled() override;
    void OnDisabled() override { Stop(); }

    FIELDS(AudioSource, clip, loop, playOnEnable, volume, positional)
};
