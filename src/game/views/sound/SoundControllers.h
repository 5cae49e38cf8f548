#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/core/Event.h"
#include "engine/scene/Pool.h"
#include "game/views/sound/SoundLoop.h"

// What plays for SoundManager. All of it follows the player's switches and runs on engine time.
namespace Game {

// When each sound was last started. Copies that start together would be one sound, many times too loud.
class RecentSounds {
public:
    // A random take of a sound, or none when it has only just begun.
    std::optional<AudioClip> Begin(const std::vector<AudioClip>& takes);
    bool StartedWithin(double seconds, AudioClip firstTake) const;

private:
    OrderedMap<Symbol, EngineMoment> lastStarts;
};

struct LoopPool : PoolList {
    RecentSounds begun;
};

// Repeats its clips in turn, each after the interval or, without one, after the one before. A source that is used again
// goes on with the next clip, so that work does not always begin with the same sound. Of loops that begin together, as
// those of all workshops do when the garden opens, only the first is heard at once, or they would strike in unison.
class LoopSource : public Component {
public:
    // A loop that starts while the player's sound is off is silent, and stays so.
    static SoundLoop Start(LoopPool& pool, std::vector<AudioClip> clips, float interval = 0);

    void SetPosition(Vector3 position);  // on the grid
    void End();

    void OnCreated() override { source = &Object().Add<AudioSource>(); }

private:
    Routine Repeat(std::vector<AudioClip> clips);
    Routine RingOut();

    LoopPool* pool = nullptr;
    AudioSource* source = nullptr;
    float interval = 0;
    std::size_t count = 0;  // of the clips that it has played
};

// The music, and the sounds that come from nowhere.
class StaticSoundController : public Component {
public:
    void Play(const std::vector<AudioClip>& takes, bool withDelay);
    bool StartedWithin(double seconds, AudioClip firstTake) const { return recent.StartedWithin(seconds, firstTake); }
    void PlayMusic(AudioClip piece);

    LoopPool loops;

    void OnCreated() override;

private:
    Routine PlayAtEndOfFrame();
    Routine ChangeMusic();
    void RestartMusic();

    AudioSource* source = nullptr;
    AudioSource* music = nullptr;
    RecentSounds recent;
    std::vector<AudioClip> queued;
    AudioClip wantedMusic;
    RoutineRef delayed, changing;
};

// The sounds that come from a place on the board.
class DynamicSoundController : public Component {
public:
    void Play(const std::vector<AudioClip>& takes, Vector3 position);

    LoopPool loops;

    void OnCreated() override { loops.poolContainer = sfxPool.poolContainer = &Object().AddChild("Pool"); }

private:
    Routine PlayOnce(AudioClip clip, Vector3 point);

    PoolList sfxPool;
    RecentSounds recent;
};

}  // namespace Game
