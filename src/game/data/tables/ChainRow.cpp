/*
 * Turns a row of text cells into a chain, with fallbacks for sounds whose names are not known.
 */
#include "game/data/tables/ChainRow.h"

#include "framework/utils/EnumTools.h"
#include "game/data/Sfx.h"

namespace Game {

GameEntityChain ChainRow::ToChain() const {
    using Orvalib::EnumTools::Named;
    GameEntityChain chain{EntityChainId(id)};
    chain.group = group;
    chain.titleEntityIndex = titleEntityIndex;
    chain.isDragon = isDragon;
    chain.mergeSound = Named<SfxN>(mergeSound).value_or(SfxN::sfx_merge_objects);
    // The fallback is the value the chain was built with.
    chain.mergeSoundType = Named<MergeSoundType>(mergeSoundType).value_or(chain.mergeSoundType);
    return chain;
}

}  // namespace Game
