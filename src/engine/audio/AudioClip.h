#pragma once

#include <string_view>

#include "engine/content/AssetName.h"

// A sound or a piece of music in the content, by its name. One without a name, or with a name that the content lacks,
// is silent and has no length.
struct AudioClip : SoundName {
    static constexpr std::string_view assetType = "Sound";

    using SoundName::SoundName;
    AudioClip(SoundName name) : SoundName(name) {}

    bool Exists() const { return !Bytes().empty(); }
    float Length() const { return LengthOf(Bytes()); }  // seconds; known without a sound device
    std::string_view Bytes() const;

    // Of an Ogg Vorbis file; 0 for anything else.
    static float LengthOf(std::string_view file);
};
