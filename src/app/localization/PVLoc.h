#pragma once

#include <string>
#include <string_view>

// The texts whose keys are made from the names of the game's things. Ids may come in any letter case.
namespace App::PVLoc {

std::string EntityName(std::string_view typeId);
std::string EntityDesc(std::string_view typeId);
std::string ChainName(std::string_view chainId);
std::string EntityLevel(int level);

// By the name of the enumeration's member, as it is written: "Rare", "bonus".
std::string EntityRarity(std::string_view rarity);
std::string LabelTitle(std::string_view label);

// A quest may name a text of its own.
std::string QuestDescription(std::string_view chain, int index, std::string_view descOverride = {});

}  // namespace App::PVLoc
