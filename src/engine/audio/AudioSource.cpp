/*
 * Hands the calls of a source on to the current Audio, which holds its voices.
 */
#include "engine/audio/AudioSource.h"

#include "engine/audio/Audio.h"
#include "engine/core/ComponentClass.h"

COMPONENT(AudioSource)

void AudioSource::Play() {
    // Ends the earlier voice of its own clip, which would otherwise sound on under the new one;
    // one-shots are left alone.
    Audio::Current().Stop(*this, Audio::Sounds::OwnClip);
    Audio::Current().Start({.source = this, .clip = clip, .loops = loop});
}

void AudioSource::PlayOneShot(AudioClip shot, float volumeScale) {
    Audio::Current().Start({.source = this, .clip = shot, .volume = volumeScale, .isOneShot = true});
}

void AudioSource::Stop() { Audio::Current().Stop(*this, Audio::Sounds::All); }

bool AudioSource::IsPlaying() const { return Audio::Current().IsPlaying(*this); }

void AudioSource::OnEnabled() {
    if (playOnEnable) Play();
}
