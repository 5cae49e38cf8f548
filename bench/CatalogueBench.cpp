/*
 * Holds the catalogue of entities to budgets of time: first loading it, then three things done
 * with a loaded one, which are lookups by type, checks against a filter and rolls of a chest.
 */
#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "tests/fixtures/Catalogue.h"

using namespace Game;

BENCHMARK(Catalogue) {
    Frame frame;
    Limit("loading entities, chains and levels", [] { Keep(ShippedCatalogue()); }, 2.2e-3);

    const ShippedCatalogue catalogue;
    const EntityTypeList types = catalogue.entities.GetTypes();
    // Turns work on one type into 100,000 calls that go round all types. The work is captured by
    // copy because the result outlives the lambda passed in. A limit of 2.2 ms thus means 22 ns a
    // call.
    const auto hundredThousand = [&](const auto& work) -> Work {
        return [&, work] {
            for (std::size_t i = 0; i < 100'000; ++i) work(types[i % types.size()]);
        };
    };
    Limit("100,000 descriptions by type",
          hundredThousand([&](EntityType type) { Keep(catalogue.entities.GetEntityDescription(type)); }), 2.2e-3);

    const EntityFilter filter = EntityFilter::Create("#Plants:0,#Plants:1,$Rocks:0,Wood_0");
    Limit("100,000 types against a filter",
          hundredThousand([&](EntityType type) { Keep(filter.CheckEntityType(type)); }), 4.37e-3);

    const DropFormula& chest = *catalogue.entities.GetEntityDescription("Chest_2")->storages.Find("inside")->formula;
    EntityTypeList drops;
    Limit("100,000 rolls of a rare chest", hundredThousand([&](EntityType) {
              drops.clear();
              chest.GenerateResult(drops);
          }),
          48e-3);
}
