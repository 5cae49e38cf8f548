#include "game/views/sound/MergeSounds.h"

#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/merge/MergeCombination.h"
#include "game/views/sound/SoundManager.h"

namespace Game {

CurrencySounds CurrencySounds::Of(std::string_view currency) {
    using enum Sfx;
    if (currency == "Coin") return {sfx_coin_tap, sfx_coin_count, ui_purchase_gold, SfxN::sfx_merge_coins_max};
    if (currency == "Stone") return {sfx_stone_tap, sfx_stone_count, ui_purchase_stone, SfxN::sfx_merge_stones_max};
    if (currency == "Gem") return {sfx_gem_tap, sfx_gem_count, ui_purchase_gem};
    return {};
}

namespace MergeSoundManager {

std::optional<Sound> GetMergeSound(const GameEntityChain& chain, int variants, EntityType merged, EntityType result) {
    const int level = chain.GetEntityIndex(merged);
    if (level < 0 || variants < 1) return {};
    switch (chain.mergeSoundType) {
    case MergeSoundType::ChainRecurring: return Sound{chain.mergeSound, level % variants};
    case MergeSoundType::ChainStretchable:
        return Sound{chain.mergeSound, level / std::max(1, chain.Length() / variants)};
    case MergeSoundType::ChainCurrencyAlternating: {
        const SfxN last = CurrencySounds::Of(chain.entities[level]->currencySourceType).lastMerge;
        if (last != SfxN::sfx_none && chain.GetNextEntity(result) == EntityType()) return Sound{last, 0};
        return Sound{chain.mergeSound, level % 2};
    }
    }
    return {};
}

void Play(const MergeCombination& combination) {
    if (combination.items.empty()) return;
    const EntityType merged = combination.items.front()->Type();
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(merged);
    if (!chain) return;
    const EntityTypeList drop = combination.result.drop.ToPlainList();
    const int variants = SoundManager::GetCount(chain->mergeSound);
    const Curve& heard = AnimationsConfig::Current().mergeSoundCurve;
    if (const auto sound = GetMergeSound(*chain, variants, merged, drop.empty() ? EntityType() : drop.front()))
        SoundManager::playSfx(sound->name, RoundToInt(heard.Evaluate(static_cast<float>(sound->index))));
}

}  // namespace MergeSoundManager
}  // namespace Game
