#pragma once

#include <optional>

#include "game/data/EntityType.h"
#include "game/data/Sfx.h"

namespace Game {

struct GameEntityChain;
struct MergeCombination;

// A merge has one sound, which its chain names. The variant follows from how far along the chain the merge is.
namespace MergeSoundManager {

struct Sound {
    SfxN name = SfxN::sfx_none;
    int index = 0;  // may lie beyond the last variant
    bool operator==(const Sound&) const = default;
};

void Play(const MergeCombination& combination);
// `variants` is how many the chain's sound has.
std::optional<Sound> GetMergeSound(const GameEntityChain& chain, int variants, EntityType merged, EntityType result);

}  // namespace MergeSoundManager

// How a currency sounds when it is picked up, counted and spent.
struct CurrencySounds {
    static CurrencySounds Of(std::string_view currency);  // silent for one that has no sounds

    Sfx tap = Sfx::none, count = Sfx::none, purchase = Sfx::none;
    SfxN lastMerge = SfxN::sfx_none;  // that makes the highest of its chain
};

}  // namespace Game
