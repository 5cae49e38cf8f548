#include "game/views/sound/SoundManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "game/views/sound/SoundControllers.h"
#include "game/views/sound/SoundFactory.h"

namespace Game {
namespace {

const App::SoundFactory& Sounds() { return *App::ResourcesProvider::SoundFactory; }

template <class Name>
bool Has(Name name) {
    return App::ResourcesProvider::SoundFactory && Sounds().HasClip(name);
}

// The music of the scene that it stands in.
class StageMusic : public Component {
public:
    AudioClip music;
    FIELDS(StageMusic, music)

    void OnStart() override { SoundManager::PlayMusic(music); }
};

}  // namespace

COMPONENT(SoundManager)
APP_MODULE(SoundManager, soundManager, resourceProvider)
COMPONENT(StageMusic)

void SoundManager::Prepare() { StartRoutine(PlayStartMusic()); }

// The start music is in the shipped packages, so it only waits one frame for the player's settings.
Routine SoundManager::PlayStartMusic() {
    co_await NextFrame();
    CreateStaticSound();
    PlayMusic(startMusic);
}

void SoundManager::CreateStaticSound() {
    if (!StaticSound) StaticSound = &Object().AddChild("StaticSound").Add<StaticSoundController>();
}

Routine SoundManager::Init() {
    CreateStaticSound();
    DynamicSound = &Object().AddChild("DynamicSound").Add<DynamicSoundController>();
    isInitialized = true;
    co_return;
}

void SoundManager::playSfx(Sfx name, bool withDelay) {
    if (StaticSound && Has(name)) StaticSound->Play(Sounds().GetTakes(name).list, withDelay);
}

void SoundManager::playSfx(Sfx name, Vector3 position) {
    if (DynamicSound && Has(name)) DynamicSound->Play(Sounds().GetTakes(name).list, position);
}

void SoundManager::playSfx(SfxN name, int param) {
    if (StaticSound && Has(name)) StaticSound->Play({Sounds().GetClip(name, param)}, false);
}

void SoundManager::playSfx(SfxN name, int param, Vector3 position) {
    if (DynamicSound && Has(name)) DynamicSound->Play({Sounds().GetClip(name, param)}, position);
}

void SoundManager::PlayNews(Sfx jingle, Sfx tick) {
    const bool rings =
        StaticSound && Has(jingle) && StaticSound->StartedWithin(GetSoundLength(jingle), Sounds().GetClip(jingle));
    playSfx(rings ? tick : jingle);
}

SoundLoop SoundManager::PlayStackLoop(SfxN name, Vector3 position) {
    SoundLoop loop;
    if (DynamicSound && Has(name)) loop = LoopSource::Start(DynamicSound->loops, Sounds().GetClip(name).list);
    loop.SetPosition(position);
    return loop;
}

SoundLoop SoundManager::PlayStackLoop(Sfx name) { return PlayOneLoopingClip(name, 0); }

SoundLoop SoundManager::PlayOneLoopingClip(Sfx name, float loopInterval) {
    if (!StaticSound || !Has(name)) return {};
    return LoopSource::Start(StaticSound->loops, Sounds().GetTakes(name).list, loopInterval);
}

void SoundManager::PlayMusic(AudioClip music) {
    if (StaticSound) StaticSound->PlayMusic(music);
}

int SoundManager::GetCount(SfxN name) { return Has(name) ? Sounds().GetClip(name).Count() : 0; }

float SoundManager::GetSoundLength(Sfx name) { return Has(name) ? Sounds().GetClip(name).Length() : 0; }

float SoundManager::GetSoundLength(SfxN name, int param) { return Has(name) ? Sounds().GetClipLength(name, param) : 0; }

}  // namespace Game
