/*
 * Spoils names in the shipped tables, packs them all once, and looks for a refusal of each broken
 * reference. A row either misspells the reference, so the refusal quotes the new name ('gaols'),
 * or renames what is referred to, so it quotes the old one ('keeper_2_gold').
 */
#include "engine/data/Text.h"
#include "tests/support/ContentTest.h"

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;

using PackedTutorialsTest = ContentTest;

// All slips go into the shipped tables at once, since packing takes a while.
TEST_F(PackedTutorialsTest, WhatAScriptOrADialogueNamesMustExist) {
    Files files = ShippedTables();

    const struct {
        std::string file, from, to, place, refusal;
    } slips[] = {
        {"tutorials", "setName: goals", "setName: gaols", "tutorials.yaml", "no set of tutorials 'gaols'"},
        {"dialogues", "  ToGardenWithLevel1Reward:", "  Home:", "RewardOrbTutorial", "'ToGardenWithLevel1Reward'"},
        {"dialogues", "Grass_dialog_1", "Grass_dialog_9", "dialogues.yaml:", "no text 'Grass_dialog_9'"},
        {"dialogues", "filter: MistKey_0", "filter: Ghost", "dialogues.yaml:", "no entity type 'Ghost'"},
        {"market", "keeper_2_gold", "keeper_2_coins", "MarketTutorial_2", "no product 'keeper_2_gold'"},
        {"mists", "MistGreenhouse_02", "MistGlass", "FlyingPlantsTutorial", "no mist 'MistGreenhouse_02'"},
        {"quests", "garden_1:", "story:", "QuestTutorial", "no chain of quests 'garden_1'"},
    };
    for (const auto& slip : slips) {
        // A reference, because the three slips in dialogues must add up in one table.
        std::string& table = files["tables/" + slip.file + ".yaml"];
        table = ReplaceAll(table, slip.from, slip.to);
    }
    const Lines refusals = Pack(files, {"texts", "settings", "catalogue", "market"});
    // Place and reason must stand in the same refusal. Further refusals are allowed, since one
    // renamed entry may break several references.
    for (const auto& slip : slips)
        EXPECT_THAT(refusals, Contains(AllOf(HasSubstr(slip.place), HasSubstr(slip.refusal))));
}
