/*
 * Groups the entity types that the code names into sets, and maps some of them to chests and
 * currencies. Each set is built on the first call of its function and then kept, so callers share
 * one constant object. All is put together from the other two sets and the three currency types,
 * so a type added to either of those sets turns up there as well.
 */
#include "game/data/TechEntities.h"

#include "game/data/Price.h"

namespace Game::TechEntities {
namespace {

using Types = std::initializer_list<EntityType>;

// Works on its own copy of the set, so All can extend the result of DoNotValidate without changing
// it.
OrderedSet<EntityType> With(OrderedSet<EntityType> set, Types more) {
    for (const EntityType type : more) set.Add(type);
    return set;
}

const OrderedSet<EntityType>& DoNotValidate() {
    static const auto types = With(
        {}, {StandardOrb, RewardOrb, ComboRewardOrb, QuestRewardOrb, TimeChestOrb, StarterPackOrb, BundleSaleOrb,
             MailGiftOrb, BattlePassOrb, Mist, Portal, HealPower, AlarmProjectile, ButterflyProjectile,
             DoubleMergeContainer, _Empty, DailyRewardChest_Common, DailyRewardChest_Uncommon, DailyRewardChest_Epic});
    return types;
}

}  // namespace

const OrderedSet<EntityType>& BattlePassChests() {
    static const auto types =
        With({}, {LocationEventOrb, EventChest, EventChest_Double, SphereChest_Stone, SphereChest_Amber,
                  SphereChest_HealOrb, SphereChest_Coin, SphereChest_HealPlant});
    return types;
}

const OrderedSet<EntityType>& All() {
    static const auto types = [] {
        // The currency types join here and not in DoNotValidate, so SkipValidation is false for
        // them, as it is for the battle pass chests below.
        OrderedSet<EntityType> all = With(DoNotValidate(), {_Coins, _Stones, _Gems});
        for (const EntityType chest : BattlePassChests()) all.Add(chest);
        return all;
    }();
    return types;
}

bool SkipValidation(EntityType type) { return DoNotValidate().Contains(type); }

EntityType DailyRewardChest(EntityRarity rarity) {
    switch (rarity) {
    case EntityRarity::Common: return DailyRewardChest_Common;
    case EntityRarity::Uncommon: return DailyRewardChest_Uncommon;
    case EntityRarity::Epic: return DailyRewardChest_Epic;
    // Rarities without a chest of their own end here, so a caller has to expect Null.
    default: return EntityType::Null;
    }
}

}  // namespace Game::TechEntities

const std::string* Game::TechCurrencyEntities::TryGetCurrency(EntityType type) {
    using namespace App::CurrencyType;
    // The result points at the constants of CurrencyType, which live as long as the program; the
    // caller does not own it and must check for null before reading it.
    return type == Coins ? &Coin : type == Stones ? &Stone : type == Gems ? &Gem : nullptr;
}
