/*
 * Checks entity descriptions against the catalogue, the assets and the texts, and reports what
 * fails through PVAssert. EntityDescription::Validate hands itself to a local validator whose
 * rules only read it, so none of them relies on another having run. EntityType::Validate covers
 * the other side, a place that mentions an entity: the type must be known and its view must exist.
 * Both use EntityFactory::Current(), so the catalogue must be in place before either runs.
 */
#include <algorithm>
#include <limits>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/localization/PVLoc.h"
#include "game/data/EntityFactory.h"
#include "game/data/PVAssert.h"
#include "game/data/TechEntities.h"
#include "game/data/TextHash.h"

namespace Game {
namespace {

// Compared with whole ids: "Cat" exempts that one entity and not an id that merely begins with it.
constexpr std::string_view LocalizationValidationExcludeList[] = {
    "GrowToTest_0", "Rain", "Cat", "House", "Test", "Decoration", "AlarmProjectile", "GroundedOrb_0"};

// The rules for one description. A failure stops none of the others.
struct EntityDescriptionValidator {
    // The prefix is formatted only on failure, but a message that a caller concatenates is built
    // each time.
    void Check(bool condition, std::string_view message) const {
        if (!condition) PVAssert::IsTrue(false, fmt::format("{}: {}", entity.entityType, message));
    }
    std::string Source(std::string_view member) const { return fmt::format("{}.{}", entity.entityType, member); }

    void ValidateChain() const {
        if (!entity.chainType) return;
        Check(EntityFactory::Current().chains.TryGetChain(entity.chainType),
              "Chain not found: " + entity.chainType.ToString());
    }

    void ValidateStorages() const {
        const auto has = [&](const std::string& name) { return entity.storages.Contains(name); };
        // The start values decide the empty cases: without manufactures the rule holds, while a
        // butterfly spawner without storages fails.
        bool manufacturesHave = true, spawnerHas = false;
        for (auto [name, manufacture] : entity.manufactures) manufacturesHave &= has(manufacture.storage);
        // The spawner's storage is known only by its hash, so each name has to be hashed before
        // the two can be compared.
        for (auto [name, storage] : entity.storages) spawnerHas |= TextHash(name) == entity.butterflySpawnerStorageId;

        Check(manufacturesHave, "manufacture storage not found");
        Check(std::ranges::all_of(entity.extractors, has, &ExtractionProperties::storage),
              "extraction storage not found");
        Check(entity.harvestableStorage.empty() || has(entity.harvestableStorage), "Harvestable storage not found");
        Check(entity.harvesterStorage.empty() || has(entity.harvesterStorage), "Harvester's storage not found");
        Check(entity.carrierStorage.empty() || has(entity.carrierStorage), "Carrier's storage not found");
        Check(!entity.isButterflySpawner || spawnerHas, "Butterfly spawner's storage not found");
    }

    void ValidateManufactures() const {
        bool endless = false, withoutFormula = false;
        for (auto [name, manufacture] : entity.manufactures) {
            const StorageConfig* storage = entity.storages.Find(manufacture.storage);
            // A blank limit is read as the largest int. That is endless too: a long absence would fill the memory.
            const int limit = manufacture.limit.max;
            // A limit of 0 with an Unlimited storage is endless, a limit of 5 is not. A storage
            // that was not found is null and passes here; ValidateStorages reports it.
            endless |= (limit == 0 || limit == std::numeric_limits<int>::max()) && storage &&
                       storage->size == StorageConfig::Unlimited;
            withoutFormula |= !manufacture.formula;
        }
        Check(!endless, "endless manufacture + infinite storage error");
        Check(!withoutFormula, "missing manufacture formula");
    }

    void ValidateHarvestable() const {
        if (!entity.harvestable) return;
        // The two sides differ when formula and storage are both given (true, false) and when
        // neither is (false, true), so either case fails.
        Check(entity.harvestableFormula.has_value() == entity.harvestableStorage.empty(),
              "harvestable should have formula or storage, not both");
        Check(entity.harvestableMaxHarvesters != 0, "harvestable can't have 0 max harvesters");
    }

    // Finds cycles among an entity's own rules. Cycles through zones are cut off by the message bus at run time.
    void ValidateTransmitter() const {
        const auto& rules = entity.messageTransmitterRules;
        const auto isEndless = [&rules](const EntityMessageTransmitRule& first) {
            const EntityMessageTransmitRule* rule = &first;
            // Follows a message from rule to rule. The walk takes at most as many hops as there
            // are rules, so one that has not ended by then has met a rule twice. With A to B and B
            // to A, both hops succeed and the result is true; with A to B and B to C, no rule
            // starts from C and it is false.
            for (std::size_t passed = 0; passed < rules.size(); ++passed) {
                const auto next = std::ranges::find(rules, rule->transmit, &EntityMessageTransmitRule::source);
                if (rule->hasZone || next == rules.end()) return false;
                rule = &*next;
            }
            return true;
        };
        Check(std::ranges::none_of(rules, isEndless), "transmitter rules call each other without end");
    }

    void ValidateFormulas() const {
        // An absent formula is passed over. The field name goes into the error source, as in
        // "Rain.growTo".
        const auto validate = [&](const std::optional<DropFormula>& formula, std::string_view field) {
            if (formula) formula->Validate(Source(field));
        };
        validate(entity.mergeableInto, "mergeableInto");
        validate(entity.growTo, "growTo");
        validate(entity.constructableTo, "constructableTo");
        validate(entity.rainDropFormula, "rainDropFormula");
        validate(entity.harvestableFormula, "harvestableFormula");
    }

    void ValidateLocalization() const {
        const std::string& id = entity.entityType.ToString();
        // The packer runs no modules.
        if (!App::AppManager::localization || !entity.NeedsTexts()) return;
        const bool name = !App::PVLoc::EntityName(id).empty(), desc = !App::PVLoc::EntityDesc(id).empty();
        // Worked out even when both texts exist; it then reads "no desc", but Check drops it.
        Check(name && desc, fmt::format("Localization not found: {}", name   ? "no desc"
                                                                      : desc ? "no name"
                                                                             : "no name / desc"));
    }

    void ValidateItems() const {
        for (auto [name, storage] : entity.storages) {
            const std::string source = Source(name);
            // Formula and fill must come together: a formula whose fill has a maximum of 0 fails,
            // as does a fill without a formula.
            PVAssert::IsTrue(storage.formula.has_value() == (storage.initialFill.max > 0),
                             source + ": initialFill requires formula");
            if (storage.formula) storage.formula->Validate(source + ".storage_formula");
        }
        for (const ExtractionProperties& extractor : entity.extractors)
            PVAssert::IsFalse(extractor.storage.empty(), Source("extractors"));
    }

    // A reference, so the validator must not outlive the description it checks.
    const EntityDescription& entity;
};

}  // namespace

// Tech entities, the listed ids and two families known by their prefix go without texts;
// "MistLock_3" would be one of them.
bool EntityDescription::NeedsTexts() const {
    const std::string& id = entityType.ToString();
    return !TechEntities::All().Contains(entityType) && !std::ranges::count(LocalizationValidationExcludeList, id) &&
           !id.starts_with("MistLock_") && !id.starts_with("TerritoryKey_");
}

void EntityDescription::Validate() const {
    const EntityDescriptionValidator validator{*this};
    validator.ValidateChain();
    validator.ValidateStorages();
    validator.ValidateManufactures();
    validator.ValidateHarvestable();
    validator.ValidateTransmitter();
    validator.ValidateFormulas();
    validator.ValidateLocalization();
    validator.ValidateItems();
}

void EntityType::Validate(std::string_view source) const {
    if (TechEntities::SkipValidation(*this)) return;
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(*this);
    // Leaves here when nothing was found, since the view below is read through this pointer.
    if (!description)
        return PVAssert::IsTrue(false, fmt::format("Entity type \"{}\" not found for: {}", *this, source));

    if (App::ResourcesProvider::HasEntityView(description->view)) return;
    PVAssert::IsTrue(
        false, fmt::format("Validated entity \"{}\" has no view: {}, used in: {}", *this, description->view, source));
}

}  // namespace Game
