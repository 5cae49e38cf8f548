#include "app/localization/PVLoc.h"

#include "engine/data/Text.h"
#include "framework/localization/Loc.h"

using Orvalib::Loc;

namespace App::PVLoc {
namespace {

// Technical things have no texts. The validator of the catalogue reports those that need some and lack them.
std::string TextOf(std::string_view id, std::string_view ending) { return Loc::Optional(ToLower(id).append(ending)); }

}  // namespace

std::string EntityName(std::string_view typeId) { return TextOf(typeId, "_name"); }
std::string EntityDesc(std::string_view typeId) { return TextOf(typeId, "_desc"); }
std::string ChainName(std::string_view chainId) { return TextOf(chainId, "_chain"); }
std::string EntityLevel(int level) { return Loc::Str("hud_game_entity_level", level); }
std::string EntityRarity(std::string_view rarity) { return Loc::Str(fmt::format("entity_rarity_{}", rarity)); }
std::string LabelTitle(std::string_view label) { return Loc::Str(fmt::format("game_label_{}", label)); }

std::string QuestDescription(std::string_view chain, int index, std::string_view descOverride) {
    return Loc::Str(descOverride.empty() ? fmt::format("quest_{}_{}_desc", chain, index) : std::string(descOverride));
}

}  // namespace App::PVLoc
