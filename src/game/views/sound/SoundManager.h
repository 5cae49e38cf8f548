#pragma once

#include "framework/modules/BaseAppModule.h"
#include "game/data/Sfx.h"
#include "game/views/sound/SoundLoop.h"

namespace Game {

class DynamicSoundController;
class StaticSoundController;

// All sound of the game: anybody plays one by its name. What has no clip is silent, and so is a game without this
// module, so callers never ask first. Positions are on the grid; such sounds are heard only while a world runs.
class SoundManager : public Orvalib::BaseAppModule {
public:
    AudioClip startMusic;  // plays behind the loading screen
    FIELDS(SoundManager, startMusic)

    // Of all delayed sounds of one frame only the last is heard, at the frame's end.
    static void playSfx(Sfx name, bool withDelay = false);
    static void playSfx(Sfx name, Vector3 position);
    // The variant nearest to `param`, counted from 0.
    static void playSfx(SfxN name, int param);
    static void playSfx(SfxN name, int param, Vector3 position);

    // For news that can come many at a time: the first has its jingle, and what follows while that rings only ticks.
    static void PlayNews(Sfx jingle, Sfx tick);

    // Clip after clip without a gap, the variants in turn.
    static SoundLoop PlayStackLoop(SfxN name, Vector3 position);
    static SoundLoop PlayStackLoop(Sfx name);
    static SoundLoop PlayOneLoopingClip(Sfx name, float loopInterval);

    // Fades out the music that plays, and then starts this one. Asking for the current one changes nothing.
    static void PlayMusic(AudioClip music);

    static int GetCount(SfxN name);
    static float GetSoundLength(Sfx name);
    static float GetSoundLength(SfxN name, int param);

    void Prepare() override;
    Routine Init() override;

private:
    void CreateStaticSound();
    Routine PlayStartMusic();

    static inline Ref<StaticSoundController> StaticSound;
    static inline Ref<DynamicSoundController> DynamicSound;
};

}  // namespace Game
