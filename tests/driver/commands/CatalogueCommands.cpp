/*
 * Prints what the game's tables hold: chains of types, the types a filter selects, the odds of a
 * drop formula and the list of levels. The commands that read the catalogue first wait until it
 * has loaded, but do not start a stage. Roll needs only a formula, and has the packer replace
 * names in it beforehand.
 */
#include <fmt/format.h>

#include "app/assets/ResourcesProvider.h"
#include "engine/data/Text.h"
#include "engine/device/Process.h"
#include "game/data/EntityFactory.h"
#include "game/designs/LevelFactory.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/TempFolder.h"

using namespace Game;
using App::ResourcesProvider;

namespace {

// The level factory may exist before its data does, so the wait also asks for the id of the
// garden.
const EntityFactory& Catalogue(Driver& driver) {
    driver.WaitUntil("the catalogue", [] {
        return ResourcesProvider::LevelFactory && !ResourcesProvider::LevelFactory->Garden().id.empty();
    });
    return EntityFactory::Current();
}

void Chain(Driver& driver, const Arguments& arguments) {
    const CSVChainsMap& map = Catalogue(driver).chains;
    if (arguments.words.empty()) {
        for (auto [id, chain] : map.chains) driver.Print("{} in {}: {} types", id, chain.group, chain.Length());
        return;
    }
    // An unknown id gives null here and ends the command with an error.
    const GameEntityChain* chain = map.TryGetChain(EntityChainId(arguments.Get(0)));
    if (!chain) throw DataError("there is no chain " + arguments.Get(0));
    for (const EntityDescription* entity : chain->entities) {
        // An arrow and the next type follow only where the type can be merged further.
        driver.Print("{} {} {}x{} {}{}", entity->level, entity->entityType, entity->size.x, entity->size.y,
                     WriteText(typeOf<EntityRarity>, &entity->wikiEntityConfig.rarity),
                     entity->mergeableInto ? " -> " + entity->mergeableInto->ToString() : "");
    }
}

void Filter(Driver& driver, const Arguments& arguments) {
    const EntityFilter filter = EntityFilter::Create(arguments.Get(0));
    const auto passes = [&](const EntityDescription& entity) { return filter.CheckEntity(entity); };
    const EntityTypeList types = Catalogue(driver).GetTypes(passes);
    driver.Print("{}: {}", types.size(), fmt::join(types, " "));
}

// Only the packer knows the formulas behind the @names of the tables.
std::string WithoutNames(const std::string& formula) {
    if (formula.find('@') == formula.npos) return formula;
    // A formula without an @ has returned by now, so the packer has to be built only for formulas
    // with names. It gets the project's content folder to look them up in.
    const Process packer{{BuildFolder() / "packer", ProjectFolder() / "content", "expand", formula}};
    const auto [exitCode, expanded] = packer.Run();
    if (exitCode != 0) throw DataError("the tables lack a part of " + formula);
    return std::string(Trim(expanded));
}

void Roll(Driver& driver, const Arguments& arguments) {
    const DropFormula formula = DropFormula::Create(WithoutNames(arguments.Get(0)));
    const int times = arguments.Get(1, 100'000);
    OrderedMap<Symbol, std::int64_t> counts;
    // A leaf can give several pieces at once, so the counts are of pieces and not of rolls that
    // hit.
    const Formula::Drop count = [&](const Formula::Node& leaf, bool) { counts[leaf.product] += leaf.count; };
    for (int roll = 0; roll < times; ++roll) formula.Roll(count);
    // Goes through the expected products, so one that never came up is still printed, with 0. The
    // expectation is for one roll: 0.25 over 100,000 rolls prints as 25000.0.
    for (const auto& [product, expected] : formula.ExpectedCounts())
        driver.Print("{} {}, expected {:.1f}", product, counts[product], expected * times);
}

void Levels(Driver& driver, const Arguments&) {
    // Called for its wait alone, as the level factory is dereferenced right after.
    Catalogue(driver);
    for (const GameLevelConfig* level : ResourcesProvider::LevelFactory->GetLevels()) {
        driver.Print("{} {}: {} energy, {}", level->index, level->id, level->initialLevelPrice.IntValue(),
                     level->possibleRewards.formula.ToString());
    }
}

const DriverCommands commands{
    {"chain [ID]", "lists the types of a chain, or all chains", Chain},
    {"filter TEXT", "lists the types that a filter selects", Filter},
    {"roll FORMULA [TIMES]",
     "rolls it 100,000 times, with the @names of the tables, and prints the counts beside the exact odds", Roll},
    {"levels", "lists the levels as the map has them", Levels},
};

}  // namespace
