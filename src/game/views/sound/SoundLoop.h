#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Game {

class LoopSource;

// A sound that repeats until this handle is killed or goes. One without a source is silent, but is used all the same.
class [[nodiscard]] SoundLoop {
public:
    SoundLoop() = default;
    explicit SoundLoop(LoopSource& source);
    SoundLoop(SoundLoop&& other) noexcept;
    SoundLoop& operator=(SoundLoop other) noexcept;
    ~SoundLoop() { Kill(); }

    bool Playing() const;
    Vector3 Position() const { return position; }  // on the grid
    void SetPosition(Vector3 position);
    void Kill();

private:
    Ref<LoopSource> source;
    Vector3 position{};
};

}  // namespace Game
