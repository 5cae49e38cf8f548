#pragma once

#include "game/data/Cell.h"
#include "game/data/EntityType.h"
#include "game/data/GameCondition.h"
#include "tools/packer/tables/Cells.h"

namespace Game {
struct GameWorldState;
}

// What players can ever get. While they read their tables, steps tell what gives things and what asks for them. After
// the worlds, all is followed from what lies in these, through merges, harvests, chests, shops and rewards, until
// nothing is added. What is asked for and can never be had is then refused with its place.
namespace Pack {

// A stage goes by its id. The shop counts as one, for what was bought. What is asked of noStage is not judged.
inline constexpr std::string_view garden = "garden", shop = "shop", anyStage = "", noStage = "-";

// Says what is missing before something can happen, and nothing if it can. An empty one is always met.
using Need = std::function<std::string()>;

void Ask(Packer& packer, const Place& place, Need need);
// Once the need is met, all that the formula can yield comes to this stage again and again.
void Give(Packer& packer, std::string_view stage, std::string_view formula, Need need = {});
// The formula as the game reads it. The player gets its things.
std::string PackGift(Packer& packer, const WrittenCell& formula, Need need = {}, std::string_view stage = garden);
// The same for a prize whose card shows only the first thing of its formula. It is refused if a roll may lack that.
std::string PackPrize(Packer& packer, const WrittenCell& formula, Need need = {}, std::string_view stage = garden);
// Where the table of entities has each type.
struct TypePlaces : OrderedMap<Game::EntityType, Place> {};
void AddWorld(Packer& packer, std::string_view stage, const Game::GameWorldState& world);
// The cells that lie under a mist, each with its name. What has no place covers none.
OrderedMap<Game::Cell, std::string> MistedCells(const Game::GameWorldState& world);

Need ToMeet(Packer& packer, const Game::GameCondition& condition, std::string_view stage = garden);
Need ToPay(Packer& packer, const std::string& currency, int price);

}  // namespace Pack
