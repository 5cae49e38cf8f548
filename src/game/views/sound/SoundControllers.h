#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/core/Event.h"
#include "engine/scene/Pool.h"
#include "game/views/sound/SoundLoop.h"

// What plays for SoundManager. All of it follows the player's switches and runs on engine time.
namespace Game {

// Repeats its clips in turn, each after the interval or, without one, after the one before. A source that is used again
// goes on with the next clip, so that work does not always begin with the same sound.
class LoopSource : public Component {
public:
    // A loop that starts while the player's sound is off is silent, and stays so.
    static SoundLoop Start(PoolList& pool, std::vector<AudioClip> clips, float interval = 0);

    void SetPosition(Vector3 position);  // on the grid
    void End();

    void OnCreated() override { source = &Object().Add<AudioSource>(); }

private:
    Routine Repeat(std::vector<AudioClip> clips);
    Routine RingOut();

    PoolList* pool = nullptr;
    AudioSource* source = nullptr;
    float interval = 0;
    std::size_t count = 0;  // of the clips that it has played
};

// The music, and the sounds that come from nowhere.
class StaticSoundController : public Component {
public:
    void Play(AudioClip clip, bool withDelay);
    void PlayMusic(AudioClip piece);

    PoolList loops;

    void OnCreated() override;

private:
    Routine PlayAtEndOfFrame();
    Routine ChangeMusic();
    void RestartMusic();

    AudioSource* source = nullptr;
    AudioSource* music = nullptr;
    AudioClip queuedClip, wantedMusic;
    RoutineRef delayed, changing;
};

// The sounds that come from a place on the board.
class DynamicSoundController : public Component {
public:
    void Play(AudioClip clip, Vector3 position);

    PoolList loops;

    void OnCreated() override { loops.poolContainer = sfxPool.poolContainer = &Object().AddChild("Pool"); }

private:
    Routine PlayOnce(AudioClip clip, Vector3 point);

    PoolList sfxPool;
    OrderedMap<Symbol, EngineMoment> lastStarts;
};

}  // namespace Game
