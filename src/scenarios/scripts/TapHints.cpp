// The smallest scripts: an arrow on a thing, from when the player first has one until it is used.
#include "scenarios/scripts/Writing.h"

using namespace Game;

namespace App::Tutorials {
namespace {

struct Hint {
    std::string name, filter;
    std::vector<GameCondition> startConditions;
    std::string location = STATIC;
    Arrow arrowType = Arrow::tap;
    std::string eventType = Act::tap;
    int count = 1;  // of the arrows, and of the uses
};

Script HardCodeActionTutorial(Hint hint) {
    Steps steps{WaitFor(Act::collect, hint.filter), ShowArrowsAction{hint.arrowType, hint.filter, hint.count}};
    for (int use = 0; use < hint.count; ++use)
        steps = {steps, WaitFor(hint.eventType, hint.filter), If(use == 0, SetHudFilter{Hud::Any})};
    return {.name = hint.name,
            .location = hint.location,
            .startConditions = hint.startConditions,
            .actions = Steps{steps, HideArrowsAction{}}};
}

std::vector<GameCondition> After(std::string mist) { return {{Act::mist_removed, std::move(mist)}}; }

Script TapStones(Hud hud) {
    return {.name = "StonesTutorial",
            .location = STATIC,
            .initialState = {.HudFilter = hud},
            .actions = Steps{WaitFor(Act::collect, "$Stones"), ShowArrowsAction{Arrow::tap, "$Stones"},
                             WaitFor(Act::tap, "$Stones")}};
}

constexpr char firstMist[] = "MistGazebo_01", secondMist[] = "MistGazebo_02";

}  // namespace

Script OrbsTutorial() { return HardCodeActionTutorial({"OrbsTutorial", "RewardOrb"}); }

Script ChestsTutorial() { return HardCodeActionTutorial({"ChestsTutorial", "$Chests"}); }

Script CoinsTutorial() { return HardCodeActionTutorial({"CoinsTutorial", "$Coins"}); }

Script Coin2Gazebo1Tutorial() { return HardCodeActionTutorial({"Coin2Gazebo1Tutorial", "Coin_2", After(firstMist)}); }

Script Coin2Gazebo2Tutorial() { return HardCodeActionTutorial({"Coin2Gazebo2Tutorial", "Coin_2", After(secondMist)}); }

Script EggBasket_1_0_TapTutorial() {
    return HardCodeActionTutorial({"EggBasket_1_0_TapTutorial", "EggsBasket_1_0", After(firstMist)});
}

Script HealItemsTapTutorial() {
    return HardCodeActionTutorial({"HealItemsTapTutorial", "$HealItems", After(firstMist)});
}

Script FadingFlowersTapTutorial() {
    return HardCodeActionTutorial({"FadingFlowersTapTutorial", "NeglectedVase_0", After(firstMist)});
}

Script BasketArrowTutorialGazeboClear() {
    return HardCodeActionTutorial(
        {"BasketArrowTutorialGazeboClear", "SpecialEggsBasket_6_0", {{Act::territory_revived, "Gazebo"}}});
}

Script HealPlantsDoubleTapTutorial() {
    return HardCodeActionTutorial({"HealPlantsDoubleTapTutorial", "HealPlant_2,HealPlant_3", After(firstMist), GARDEN,
                                   Arrow::double_tap, Act::harvest});
}

Script StonesTutorial() { return TapStones(~Hud::CurrencyStone); }

Script StonesTutorial_nb() { return TapStones(Hud::Any); }

Script HealItemTutorial(int count) {
    Steps steps;
    for (int use = 0; use < count; ++use)
        steps = {steps, WaitFor(Act::collect, "$HealItems"),
                 ShowArrowsAction{.entityFilter = "$HealItems", .maxEntities = 1, .delay = 5},
                 WaitFor(Act::tap, "$HealItems"), HideArrowsAction{}};
    return {.name = "HealItemTutorial_2",
            .location = STATIC,
            .startConditions = {{Act::has_static_flags, GameStaticFlag::HealItemHelpers}},
            .actions = steps};
}

Script GazeboDoubleTapArrowTutorial() {
    return {.name = "GazeboDoubleTapArrowTutorial",
            .location = GARDEN_GLOBAL,
            .actions = Steps{
                WaitFor(Act::territory_key_unlocked, "Gazebo"),
                ShowArrowsAction{Arrow::double_tap, "TerritoryKey_Gazebo"},
                WaitFor(Act::harvest_try_start, "TerritoryKey_Gazebo"),
            }};
}

}  // namespace App::Tutorials
