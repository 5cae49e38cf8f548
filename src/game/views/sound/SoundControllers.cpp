#include "game/views/sound/SoundControllers.h"

#include "app/AppManager.h"
#include "app/GameTime.h"
#include "app/SettingsManager.h"
#include "engine/animation/Tween.h"
#include "engine/core/Random.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"

using App::SettingType;

namespace Game {
namespace {

constexpr float musicFade = 0.6f;
constexpr double leastGap = 0.05;  // between two starts of a sound

bool IsOn(SettingType type) { return App::AppManager::settingsManager->TryGetBoolSettingValue(type); }

}  // namespace

SoundLoop::SoundLoop(LoopSource& source) : source(&source) {}

SoundLoop::SoundLoop(SoundLoop&& other) noexcept : source(std::exchange(other.source, {})), position(other.position) {}

SoundLoop& SoundLoop::operator=(SoundLoop other) noexcept {
    std::swap(source, other.source);
    position = other.position;
    return *this;
}

bool SoundLoop::Playing() const { return static_cast<bool>(source); }

void SoundLoop::SetPosition(Vector3 place) {
    position = place;
    if (source) source->SetPosition(place);
}

void SoundLoop::Kill() {
    if (const Ref<LoopSource> ended = std::exchange(source, {})) ended->End();
}

SoundLoop LoopSource::Start(LoopPool& pool, std::vector<AudioClip> clips, float interval) {
    if (!IsOn(SettingType::SoundSwitch)) return {};
    SceneObject& parent = *pool.poolContainer->Parent();
    SceneObject* waiting = pool.TryGet(parent);
    LoopSource& loop = waiting ? *waiting->Get<LoopSource>() : parent.AddChild("Loop").Add<LoopSource>();
    loop.pool = &pool;
    loop.interval = interval;
    if (interval > 0) loop.count = 0;  // a row of notes begins with its first
    loop.StartRoutine(loop.Repeat(std::move(clips)));
    return SoundLoop(loop);
}

Routine LoopSource::Repeat(std::vector<AudioClip> clips) {
    if (!pool->begun.Begin(clips)) co_await Seconds(Random::Cosmetic().Range(0.f, clips.front().Length()));
    while (true) {
        const AudioClip clip = clips[count++ % clips.size()];
        const bool standsStill = source->positional && App::GameTime::Pause();  // work on the board, behind a dialog
        if (IsOn(SettingType::SoundSwitch) && !standsStill) source->PlayOneShot(clip);
        co_await Seconds(interval > 0 ? interval : clip.Length());
    }
}

void LoopSource::SetPosition(Vector3 position) {
    source->positional = true;
    if (IsometricWorld::current) Object().SetPosition(IsometricWorld::current->GridToGlobal(position));
}

// A gapless loop stops at once; a loop with an interval lets its last clip finish.
void LoopSource::End() {
    StopRoutines();
    if (interval > 0) StartRoutine(RingOut());
    else pool->ToPool(Object());
}

Routine LoopSource::RingOut() {
    co_await Until([this] { return !source->IsPlaying(); });
    pool->ToPool(Object());
}

void StaticSoundController::OnCreated() {
    loops.poolContainer = &Object().AddChild("Pool");
    source = &Object().Add<AudioSource>();
    music = &Object().Add<AudioSource>();
    music->loop = true;
    untilDestroyed += App::AppManager::settingsManager->onButtonsValueChanged.Subscribe([this](SettingType type, bool) {
        if (type == SettingType::MusicSwitch) RestartMusic();
    });
}

std::optional<AudioClip> RecentSounds::Begin(const std::vector<AudioClip>& takes) {
    if (StartedWithin(leastGap, takes.front())) return {};
    lastStarts[Symbol(takes.front().ToText())] = clocks.engine;
    return takes[Random::Cosmetic().Range(0, static_cast<int>(takes.size()))];
}

bool RecentSounds::StartedWithin(double seconds, AudioClip firstTake) const {
    const EngineMoment* last = lastStarts.Find(Symbol(firstTake.ToText()));
    return last && clocks.engine - *last < seconds;
}

void StaticSoundController::Play(const std::vector<AudioClip>& takes, bool withDelay) {
    if (!IsOn(SettingType::SoundSwitch)) return;
    if (withDelay) {
        queued = takes;
        if (!delayed) delayed = StartRoutine(PlayAtEndOfFrame());
    } else if (const auto clip = recent.Begin(takes)) {
        source->PlayOneShot(*clip);
    }
}

Routine StaticSoundController::PlayAtEndOfFrame() {
    co_await EndOfFrame();
    if (const auto clip = recent.Begin(queued)) source->PlayOneShot(*clip);
}

void StaticSoundController::PlayMusic(AudioClip piece) {
    if (std::exchange(wantedMusic, piece) != piece && !changing) changing = StartRoutine(ChangeMusic());
}

Routine StaticSoundController::ChangeMusic() {
    if (music->IsPlaying()) co_await Tween::Field(*music, music->volume, 0, musicFade);
    music->volume = 1;
    RestartMusic();
}

void StaticSoundController::RestartMusic() {
    music->Stop();
    music->clip = wantedMusic;
    if (IsOn(SettingType::MusicSwitch)) music->Play();
}

void DynamicSoundController::Play(const std::vector<AudioClip>& takes, Vector3 position) {
    const GameManager* world = GameManager::current;
    if (!world || !world->GameStarted() || !IsOn(SettingType::SoundSwitch)) return;
    if (const auto clip = recent.Begin(takes))
        StartRoutine(PlayOnce(*clip, world->isometricWorld->GridToGlobal(position)));
}

Routine DynamicSoundController::PlayOnce(AudioClip clip, Vector3 point) {
    SceneObject* waiting = sfxPool.TryGet(Object());
    AudioSource& source = waiting ? *waiting->Get<AudioSource>() : Object().AddChild("Sound").Add<AudioSource>();
    source.Object().SetPosition(point);
    source.positional = true;
    source.PlayOneShot(clip);
    co_await Seconds(clip.Length() + 0.25);  // the device is a little behind the clock
    sfxPool.ToPool(source.Object());
}

}  // namespace Game
