#pragma once

#include <algorithm>

#include "engine/audio/AudioClip.h"
#include "framework/assets/BaseFactory.h"
#include "game/data/Sfx.h"

namespace App {

// The variants of one sound, in the order in which the content has them.
struct SoundList {
    std::vector<AudioClip> list;

    int Count() const { return static_cast<int>(list.size()); }
    // The clip with this index; an index out of range gives the first or the last clip.
    AudioClip Get(int i) const { return list[std::clamp(i, 0, Count() - 1)]; }
};

// Knows which clips each sound effect has. A clip named like an Sfx is that sound, and with a number behind the name,
// "ui_button_3", another take of it, so that it is never quite the same. Clips named like an SfxN with a number,
// "sfx_dew_3", are its variants, which callers choose.
class SoundFactory : public Orvalib::LinkFactory {
public:
    SoundFactory() : LinkFactory({Orvalib::AssetType::Sound}, Packages::ClosedAfterStart) {}

    bool HasClip(Game::Sfx name) const { return sfx.Contains(name); }
    bool HasClip(Game::SfxN name) const { return sfxN.Contains(name); }

    // These throw for a sound that has no clip.
    AudioClip GetClip(Game::Sfx name) const { return GetTakes(name).Get(0); }
    const SoundList& GetTakes(Game::Sfx name) const;
    const SoundList& GetClip(Game::SfxN name) const;
    AudioClip GetClip(Game::SfxN name, int param) const { return GetClip(name).Get(param); }
    float GetClipLength(Game::SfxN name, int param) const { return GetClip(name, param).Length(); }

private:
    void AddAsset(const Orvalib::AssetLink& link) override;

    OrderedMap<Game::Sfx, SoundList> sfx;
    OrderedMap<Game::SfxN, SoundList> sfxN;
};

}  // namespace App
