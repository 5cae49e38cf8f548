/*
 * Builds the catalogue of entity descriptions and answers look-ups in it. AddPackage reads chain
 * tables, then entity tables; Register puts each description into the base map or the map of one
 * level, and Complete links them all to their chains and fills in what depends on these. Look-ups
 * by type prefer the description of the running level and fall back to the base one. Catalogues
 * also form a linked stack through `before`, with `current` at its top.
 */
#include "game/data/EntityFactory.h"

#include "app/assets/AssetType.h"
#include "engine/data/Tables.h"
#include "framework/tables/CsvReader.h"
#include "game/data/StageUtils.h"
#include "game/data/tables/ChainRow.h"
#include "game/data/tables/EntityDescriptionCsvParser.h"

namespace Game {
namespace {

EntityFactory* current = nullptr;

// What follows the last # that has something on both sides.
std::string_view GetLevelID(std::string_view asset) {
    // The last character is left out of the search, so a closing # does not count: "Entities#5"
    // gives "5", while "Entities#" and "#5" give nothing. For an empty name size() - 1 wraps to
    // the largest value, which substr cuts down to the length.
    const std::size_t mark = asset.substr(0, asset.size() - 1).rfind('#');
    return mark == asset.npos || mark == 0 ? std::string_view() : asset.substr(mark + 1);
}

// Gathers whatever a merge, a storage or a manufacture of this entity may produce; an absent
// formula adds nothing.
void FillPreloadingList(EntityDescription& description) {
    const auto add = [&](const std::optional<DropFormula>& formula) {
        if (!formula) return;
        for (const EntityType type : formula->GetAllPossibleProducts()) description.preloading.Add(type);
    };
    add(description.mergeableInto);
    for (auto [name, storage] : description.storages) add(storage.formula);
    for (auto [name, manufacture] : description.manufactures) add(manufacture.formula);
}

// The offer of a twin is the same in every level.
void KeepDoubleMerge(EntityDescription& inLevel, const EntityDescription& base) {
    inLevel.doubleMerge = base.doubleMerge;
    inLevel.doubleMergeProbability = base.doubleMergeProbability;
    inLevel.doubleMergeLifetime = base.doubleMergeLifetime;
    inLevel.doubleMergeSellPrice = base.doubleMergeSellPrice;
    inLevel.doubleMergeBuyPrice = base.doubleMergeBuyPrice;
}

}  // namespace

EntityFactory::EntityFactory() : before(std::exchange(current, this)) {}

EntityFactory::~EntityFactory() {
    // Walks the links rather than resetting `current`, so catalogues may go in any order. With C
    // on B on A, destroying B sets C's `before` to A and leaves C current.
    EntityFactory** link = &current;
    while (*link != this) link = &(*link)->before;
    *link = before;
}

EntityFactory& EntityFactory::Current() {
    if (!current) throw std::logic_error("There is no catalogue of entities yet");
    return *current;
}

const EntityDescription* EntityFactory::GetEntityDescription(EntityType type) const {
    return GetEntityDescription(type, StageUtils::CurrentId());
}

const EntityDescription* EntityFactory::GetEntityDescription(EntityType type, std::string_view stageId) const {
    // An override counts only for a type that also has a base description; one that exists in a
    // level alone is not found.
    const EntityDescription* base = descriptions.Find(type);
    const auto* overrides = base ? levelOverrides.Find(stageId) : nullptr;
    const EntityDescription* inLevel = overrides ? overrides->Find(type) : nullptr;
    return inLevel ? inLevel : base;
}

const GameEntityChain* EntityFactory::TryGetChain(EntityType type) const {
    const EntityDescription* description = GetEntityDescription(type);
    return description ? chains.TryGetChain(description->chainType) : nullptr;
}

int EntityFactory::ShownLevel(EntityType type) const {
    const GameEntityChain* chain = TryGetChain(type);
    const auto merges = [](const EntityDescription* entity) { return entity->mergeableInto.has_value(); };
    // A chain was found only if the type has a description, so the second look-up is not null
    // here.
    return chain && std::ranges::any_of(chain->entities, merges) ? GetEntityDescription(type)->level : 0;
}

const GameEntityChain* EntityFactory::GetChainOf(EntityType type) const {
    const EntityDescription* description = GetEntityDescription(type);
    return description ? chains.GetChain(description->chainType) : nullptr;
}

EntityTypeList EntityFactory::GetTypes(const std::function<bool(const EntityDescription&)>& passes) const {
    EntityTypeList types;
    for (auto [type, description] : descriptions)
        if (!passes || passes(description)) types.push_back(type);
    return types;
}

std::vector<const EntityDescription*> EntityFactory::GetAllKeepers() const {
    std::vector<const EntityDescription*> all;
    // Register adds a keeper only after storing its base description, so the pointers are not
    // null. They point into `descriptions` and are not copies.
    for (const EntityType type : keepers) all.push_back(descriptions.Find(type));
    return all;
}

bool EntityFactory::IsKeeper(EntityType type) const {
    const GameEntityChain* chain = TryGetChain(type);
    return chain && chain->isDragon && GetEntityDescription(type)->category == EntityCategory::Creature;
}

bool EntityFactory::IsEgg(const EntityDescription& description) const {
    const GameEntityChain* chain = TryGetChain(description.entityType);
    return chain && chain->isDragon && description.level == 0;
}

EntityType EntityFactory::BasketOfKeeper(EntityType keeper) {
    const std::vector<std::string_view> words = Split(keeper.ToString(), '_');
    // Looks for three words in a row: one ending in Keeper, a number, and one that starts with a
    // digit. Keeper_6_2 gives kind 6 and so EggsBasket_6_0. Writing i + 2 < size, not i < size -
    // 2, keeps names of fewer than three words from wrapping the unsigned size.
    for (std::size_t i = 0; i + 2 < words.size(); ++i) {
        const std::optional<int> kind = TryParseInt(words[i + 1]);
        if (words[i].ends_with("Keeper") && kind && words[i + 2].find_first_of("0123456789") == 0)
            return fmt::format("EggsBasket_{}_0", *kind);
    }
    return EntityType::Null;
}

void EntityFactory::Validate() const {
    for (auto [type, description] : descriptions) description.Validate();
}

std::vector<std::string_view> EntityFactory::AssetTypes() const {
    return {App::AssetType::ChainsCSV, App::AssetType::EntitiesCSV};
}

void EntityFactory::AddPackage(Orvalib::IAssetSource& package) {
    // Chains must come first, because Register asks IsKeeper, which needs the chain of the entity.
    // In the other order `keepers` would miss them.
    for (const auto& [name, text] : package.ReadAll(App::AssetType::ChainsCSV)) AddChainTable(text, name);
    for (const auto& [name, bytes] : package.ReadAll(App::AssetType::EntitiesCSV)) AddEntityTable(bytes, name);
}

Routine EntityFactory::OnInit() {
    Complete();
    co_return;
}

void EntityFactory::AddChainTable(std::string_view text, std::string_view asset) {
    // Rows without an id are passed over.
    for (const ChainRow& row : Orvalib::CsvReader::Read<ChainRow>(text, asset))
        if (!row.id.empty()) chains.AddChain(row.ToChain());
}

void EntityFactory::AddEntityTable(std::string_view bytes, std::string_view asset) {
    Orvalib::ParsedCSVListWrapper<std::optional<EntityDescriptionCsvRow>> table;
    ReadMessagePackTable(table, bytes, asset);
    for (EntityDescription& description : EntityDescriptionCsvParser::Read(table.rows, LogRowFailure(asset)))
        Register(std::move(description), GetLevelID(asset));
}

void EntityFactory::Register(EntityDescription description, std::string_view levelId) {
    // Copied out because IsKeeper still needs the type after the description has been moved away.
    // The preloading list is likewise filled before the move. A second description under the same
    // type and level replaces the first.
    const EntityType type = description.entityType;
    FillPreloadingList(description);
    (levelId.empty() ? descriptions : levelOverrides[levelId])[type] = std::move(description);
    // Comes after the store, since IsKeeper looks the type up in the catalogue. Overrides do not
    // make a type a keeper.
    if (levelId.empty() && IsKeeper(type)) keepers.Add(type);
}

void EntityFactory::Complete() {
    // All descriptions, those of levels included, join their chains before any is prepared:
    // Prepare reads the index and the merge rules from the chain, so it needs the chain filled and
    // initialised.
    for (auto [type, description] : descriptions) chains.AddEntity(description);
    for (auto [levelId, overrides] : levelOverrides)
        for (auto [type, description] : overrides) chains.AddEntity(description);
    chains.Init();

    for (auto [type, description] : descriptions) Prepare(description);
    for (auto [levelId, overrides] : levelOverrides) {
        for (auto [type, description] : overrides) {
            Prepare(description);
            // An override of a type without a base description keeps its own double merge values.
            if (const EntityDescription* base = descriptions.Find(type)) KeepDoubleMerge(description, *base);
        }
    }
}

void EntityFactory::Prepare(EntityDescription& description) const {
    const GameEntityChain* chain = chains.TryGetChain(description.chainType);
    // A chain holds only one description of each type, so overridden ones get their index here.
    if (chain) description.indexInChain = chain->GetEntityIndex(description.entityType);
    // Rules that the description already has win, then those of its chain if there are any, then
    // the common ones. Each description that falls back gets a copy of its own, so it shares no
    // object with the chain.
    if (!description.mergeRules)
        description.mergeRules =
            std::make_shared<MergeRules>(chain && !chain->rules.IsEmpty() ? chain->rules : CommonMergeRules());
}

}  // namespace Game
