#pragma once

#include "game/data/EntityRarity.h"
#include "game/data/EntityType.h"

// The types that the game's own code names.
namespace Game::TechEntities {

inline const EntityType StandardOrb = "Orb", RewardOrb = "RewardOrb", ComboRewardOrb = "ComboRewardOrb",
                        QuestRewardOrb = "QuestRewardOrb", TimeChestOrb = "TimeChestOrb",
                        StarterPackOrb = "StarterPackOrb", BundleSaleOrb = "BundleSaleOrb", MailGiftOrb = "MailGiftOrb",
                        BattlePassOrb = "BattlePassOrb", LocationEventOrb = "LocationEventOrb";

inline const EntityType Mist = "Mist", Portal = "Portal", HealPower = "HealPower", AlarmProjectile = "AlarmProjectile",
                        ButterflyProjectile = "ButterflyProjectile", DoubleMergeContainer = "DoubleMergeContainer";

// In a formula: money straight into the purse, and nothing at all.
inline const EntityType _Coins = "_Coins", _Stones = "_Stones", _Gems = "_Gems", _Empty = "Empty";

inline const EntityType DailyRewardChest_Common = "DailyRewardChest_Common",
                        DailyRewardChest_Uncommon = "DailyRewardChest_Uncommon",
                        DailyRewardChest_Epic = "DailyRewardChest_Epic";

inline const EntityType EventChest = "EventChest", EventChest_Double = "EventChest_Double",
                        SphereChest_Stone = "SphereChest_Stone", SphereChest_Amber = "SphereChest_Amber",
                        SphereChest_HealOrb = "SphereChest_HealOrb", SphereChest_Coin = "SphereChest_Coin",
                        SphereChest_HealPlant = "SphereChest_HealPlant";

const OrderedSet<EntityType>& All();
inline bool IsTimeChest(EntityType type) { return type.ToString().starts_with("TimeChest_"); }
// The battle pass gives these with its tier behind the name: EventChest_2.
const OrderedSet<EntityType>& BattlePassChests();
// Tables may name it although the catalogue has no record or no view for it.
bool SkipValidation(EntityType type);
// None for the rarities that have no chest.
EntityType DailyRewardChest(EntityRarity rarity);

}  // namespace Game::TechEntities

// The bubbles that hold other entities.
namespace Game::OrbType {

inline const EntityType &Standard = TechEntities::StandardOrb, &Reward = TechEntities::RewardOrb,
                        &ComboReward = TechEntities::ComboRewardOrb, &QuestReward = TechEntities::QuestRewardOrb,
                        &TimeChest = TechEntities::TimeChestOrb, &StarterPack = TechEntities::StarterPackOrb,
                        &BundleSale = TechEntities::BundleSaleOrb, &MailGift = TechEntities::MailGiftOrb,
                        &BattlePass = TechEntities::BattlePassOrb, &LocationEventOrb = TechEntities::LocationEventOrb;

}  // namespace Game::OrbType

// The types that stand for one unit of a currency.
namespace Game::TechCurrencyEntities {

inline const EntityType &Coins = TechEntities::_Coins, &Stones = TechEntities::_Stones, &Gems = TechEntities::_Gems;
inline const EntityTypeList All{Coins, Stones, Gems};

// The id of its currency; none for any other type.
const std::string* TryGetCurrency(EntityType type);

}  // namespace Game::TechCurrencyEntities
