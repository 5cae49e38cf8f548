/*
 * Keeps the list of sounding voices and times each by the real clock, while the device, when there
 * is one, only follows. Sources start and stop voices through it. At each layout event the voices
 * that are over or have lost their source are dropped, and the rest get their gain worked out
 * anew.
 */
#include "engine/audio/Audio.h"

#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundDevice.h"
#include "engine/core/Frame.h"
#include "engine/render/Camera.h"

namespace {

constexpr float widestPanning = 0.5f;  // what the far loudspeaker loses at the edge of the screen
constexpr float fadeDistance = 1.5f;   // half screens beyond the edge, until nothing is heard
constexpr double deviceLag = 0.25;     // the device may be this far behind the clock

// Place runs from -1 to 1 across the screen, and the loudspeaker on the other side from the sound
// loses up to half. At volume 1 and place (1.75, 0), beyondEdge is 0.75 and halves both sides:
// left 0.5 * 0.5 = 0.25, right 0.5. From 2.5 on it is 0.
Vector2 GainOf(const Audio::Voice& voice) {
    const AudioSource& source = *voice.source;
    const Vector2 gain(Clamp01(source.volume * voice.volume));
    const Camera* listener = Camera::Main();
    if (!source.positional || !listener) return gain;

    const Vector2 place = listener->WorldToViewport(source.Object().Position()) * 2.f - 1.f;
    const float beyondEdge = std::max(std::abs(place.x), std::abs(place.y)) - 1;
    const Vector2 panning(1 - widestPanning * Clamp01(place.x), 1 - widestPanning * Clamp01(-place.x));
    return gain * panning * (1 - Clamp01(beyondEdge / fadeDistance));
}

// IsPlaying asks without grace, Update with deviceLag, so that the device can play the tail of a
// clip before its channel is stopped.
bool IsOver(const Audio::Voice& voice, double grace = 0) { return !voice.loops && clocks.real >= voice.end + grace; }

}  // namespace

Audio::Audio(Frame& frame) {
    subscriptions += frame.LayoutEvent.Subscribe([this] { Update(); });
    subscriptions += frame.PauseEvent.Subscribe([this](bool paused) {
        if (device) device->SetPaused(paused);
    });
}

// Stands here because unique_ptr needs the whole SoundDevice to delete it.
Audio::~Audio() = default;

Audio& Audio::Current() { return Frame::Current().Room<Audio>(); }

void Audio::OpenDevice() try {
    // Voices that started before the device was opened have no channel and stay silent.
    if (!device) device = std::make_unique<SoundDevice>();
} catch (const std::runtime_error& error) {
    LogInfo("The game plays without sound: {}", error.what());
}

void Audio::Start(Voice voice) {
    if (!voice.source->IsActiveInTree() || !voice.clip.Exists()) return;
    voice.end = clocks.real + voice.clip.Length();
    voice.gain = GainOf(voice);
    if (device) voice.channel = device->Play(voice.clip, voice.loops, voice.gain);
    // The device hands out a channel again as soon as it has fallen silent.
    for (Voice& earlier : voices)
        if (earlier.channel == voice.channel) earlier.channel = -1;
    // Added after the loop, which would otherwise take the channel from the new voice too.
    voices.push_back(voice);
    StartedEvent.Raise(voice.clip);
}

template <class Predicate>
void Audio::End(Predicate ends) {
    // The device is stopped first, while the voices still know their channels. `ends` may be asked
    // twice about one voice, so it must change nothing.
    for (const Voice& voice : voices)
        if (voice.channel >= 0 && ends(voice)) device->Stop(voice.channel);
    std::erase_if(voices, ends);
}

void Audio::Stop(const AudioSource& source, Sounds sounds) {
    End([&](const Voice& voice) {
        return voice.source.Get() == &source && (sounds == Sounds::All || !voice.isOneShot);
    });
}

bool Audio::IsPlaying(const AudioSource& source) const {
    return std::ranges::any_of(voices,
                               [&](const Voice& voice) { return voice.source.Get() == &source && !IsOver(voice); });
}

void Audio::Update() {
    End([](const Voice& voice) { return !voice.source || IsOver(voice, deviceLag); });
    for (Voice& voice : voices) {
        const Vector2 gain = GainOf(voice);
        // Stores the new gain in any case, but calls the device only when it differs from the old
        // one.
        if (std::exchange(voice.gain, gain) != gain && voice.channel >= 0) device->SetGain(voice.channel, gain);
    }
}
