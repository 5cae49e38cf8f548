#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/core/Event.h"
#include "engine/scene/Pool.h"
#include "game/views/sound/SoundLoop.h"

// What plays for SoundManager. All of it follows the player's switches and runs on engine time.
namespace Game {

// Repeats its clips in turn, each after the interval or, without one, after the one before.
class LoopSource : public Component {
public:
    // A loop that starts while the player's sound is off is silent, and stays so.
    static SoundLoop Start(SceneObject& parent, std::vector<AudioClip> clips, float interval = 0);

    void SetPosition(Vector3 position);  // on the grid
    void End();

private:
    Routine Repeat(std::vector<AudioClip> clips);
    Routine RingOut();

    AudioSource* source = nullptr;
    float interval = 0;
};

// The music, and the sounds that come from nowhere.
class StaticSoundController : public Component {
public:
    void Play(AudioClip clip, bool withDelay);
    void PlayMusic(AudioClip piece);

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

    void OnCreated() override { sfxPool.poolContainer = &Object().AddChild("Pool"); }

private:
    Routine PlayOnce(AudioClip clip, Vector3 point);

    PoolList sfxPool;
    OrderedMap<Symbol, EngineMoment> lastStarts;
};

}  // namespace Game
