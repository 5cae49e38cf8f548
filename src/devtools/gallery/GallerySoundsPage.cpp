#include "engine/audio/Audio.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Camera.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

namespace {

// Plays the source on its object: once for each click of a button, or for as long as a toggle is on.
class GallerySound : public Component {
public:
    Ref<Slider> volume;
    FIELDS(GallerySound, volume)

    void OnStart() override {
        AudioSource& source = *Object().Get<AudioSource>();
        if (Toggle* toggle = Object().Get<Toggle>())
            untilDestroyed += toggle->ValueChangedEvent.Subscribe([&](bool on) { on ? source.Play() : source.Stop(); });
        else untilDestroyed += Object().Get<Button>()->ClickEvent.Subscribe([&] { source.PlayOneShot(source.clip); });
    }

    void OnUpdate() override { Object().Get<AudioSource>()->volume = volume->Value(); }
};
COMPONENT(GallerySound)

// Carries a cloud's rain across the world, and tells how much sounds.
class GallerySoundsPage : public Component {
public:
    Ref<AudioSource> rain;
    Ref<Toggle> raining;
    Ref<Slider> place;
    Ref<Label> status;

    FIELDS(GallerySoundsPage, rain, raining, place, status)

    void OnUpdate() override {
        rain->Object().SetActive(raining->IsOn());
        rain->Object().localPosition.x = Camera::Main()->ViewportToWorld({place->Value(), 0}).x;
        const Audio& audio = Audio::Current();
        if (std::exchange(voices, std::ssize(audio.Voices())) == std::ssize(audio.Voices())) return;
        status->SetText(
            fmt::format("Sounds playing: {}{}", voices, audio.HasDevice() ? "" : ", without a device to be heard on"));
    }

private:
    int voices = -1;
};
COMPONENT(GallerySoundsPage)

}  // namespace
