#include "game/merge/MergeCombinationHandler.h"

#include "engine/data/StableSort.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/data/EntityFactory.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"

namespace Game {
namespace {

void AddOnce(Cells& cells, std::size_t begin, const FieldArea& area) {
    for (const Cell cell : area)
        if (std::find(cells.begin() + static_cast<std::ptrdiff_t>(begin), cells.end(), cell) == cells.end())
            cells.push_back(cell);
}

bool IsNamedByChance(const GameEntity* entity) { return entity->metaData->namedByChance; }

}  // namespace

Cells MergeCombination::MergeArea() const {
    OrderedSet<Cell> seen;
    Cells area;
    for (const Cells* cells : {&rootArea, &secondaryCells})
        for (const Cell cell : *cells) {
            if (!seen.Contains(cell)) area.push_back(cell);
            seen.Add(cell);
        }
    return area;
}

void MergeCombination::PutNamedLast() {
    StableSortBy(items, [this](const GameEntity* member) { return member != target && !IsNamedByChance(member); });
}

MergeCombinationHandler::MergeCombinationHandler(GameManager& manager, const EntitiesLockObserver& dependencies)
    : manager(manager), controller(*manager.mergeController), dependencies(dependencies) {}

std::optional<MergeCombination> MergeCombinationHandler::TryCreateCombination(GameEntity& entity, MergeType type) {
    const Mergeable* item = controller.GetItem(entity);
    const bool ignoresLocks = type == MergeType::book && controller.allowBookMerge;
    if (!item || (dependencies.IsLocked(entity) && !ignoresLocks)) return std::nullopt;
    if (controller.IsEntityBusy(entity) || item->IsMergeRestrictedByRoot()) return std::nullopt;

    MergeCombination combination;
    combination.target = &entity;
    combination.allowAutoMerge = controller.autoMerge;
    combination.inAir = !entity.layerInteraction->LayerChild();
    UpdateCombination(combination, type);
    return combination;
}

void MergeCombinationHandler::UpdateCombination(MergeCombination& combination, MergeType type) {
    GameEntity& target = *combination.target;
    combination.targetArea = AreaOf(target);
    combination.rootCell = combination.targetArea.root;
    combination.items.assign(1, &target);
    combination.secondaryCells.clear();
    target.Get<Mergeable>()->foundIn = ++search;

    CollectOverlap(combination);
    const bool overlaps = combination.Count() > 1;
    combination.mergeType = overlaps ? MergeType::forward : type;

    bool onOpenGround = true;
    for (const Cell cell : combination.targetArea) onOpenGround &= manager.gameFieldController->IsCellUnlocked(cell);
    if (overlaps || (combination.allowAutoMerge && onOpenGround)) {
        areas = combination.rootArea;
        CollectNeighbours(combination, 0);
    }

    combination.mergeAvailable = target.Get<Mergeable>()->mergeRules->CanBeMerged(combination.Count());
    combination.mergeAllowed =
        GetActualRules(target.description).CanBeMerged(combination.Count()) && CheckForOverlap(combination);
}

const ContentLayerController& MergeCombinationHandler::LayerOf(const MergeCombination& combination) const {
    if (combination.inAir) return *manager.Get<AirSpaceContentController>();
    return *manager.gameFieldController;
}

bool MergeCombinationHandler::MayJoin(const MergeCombination& combination, const GameEntity& entity) const {
    if (entity.Type() != combination.target->Type()) return false;
    const Mergeable* item = entity.Get<Mergeable>();
    return item && item->foundIn != search && !dependencies.IsLocked(entity) && !controller.IsEntityBusy(entity) &&
           !combination.target->Get<Mergeable>()->IsMergeRestrictedByNeighbour(*item);
}

FieldArea MergeCombinationHandler::AreaOf(const GameEntity& entity) const {
    return LayerInteractionController::GetArea(manager.dragController->LandingOf(entity), entity);
}

void MergeCombinationHandler::Join(MergeCombination& combination, GameEntity& entity) const {
    entity.Get<Mergeable>()->foundIn = search;
    combination.items.push_back(&entity);
    for (const Cell cell : AreaOf(entity)) combination.secondaryCells.push_back(cell);
}

// An entity on dry ground does not count as overlapped, but it may still join as a neighbour.
void MergeCombinationHandler::CollectOverlap(MergeCombination& combination) const {
    for (const Cell cell : combination.targetArea)
        for (GameEntity* entity : LayerOf(combination).In(cell))
            if (MayJoin(combination, *entity) &&
                (combination.inAir || !manager.gameFieldController->IsEntityLocked(*entity)))
                Join(combination, *entity);

    combination.rootArea.clear();
    for (const GameEntity* member : combination.items) AddOnce(combination.rootArea, 0, AreaOf(*member));
}

// Depth first, for the order decides who is left over.
void MergeCombinationHandler::CollectNeighbours(MergeCombination& combination, std::size_t areaBegin) {
    const std::size_t areaEnd = areas.size();
    for (std::size_t i = areaBegin; i < areaEnd; ++i)
        for (const Cell offset : controller.NeighbourRules) {
            const Cell cell = areas[i] + offset;
            if (std::ranges::count(std::span(areas).subspan(areaBegin), cell) > 0) continue;

            for (GameEntity* entity : LayerOf(combination).In(cell)) {
                if (!MayJoin(combination, *entity)) continue;
                Join(combination, *entity);
                AddOnce(areas, areaEnd, AreaOf(*entity));
            }
            CollectNeighbours(combination, areaEnd);
            areas.resize(areaEnd);
        }
}

const MergeRules& MergeCombinationHandler::GetActualRules(const EntityDescription& description) const {
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(description.entityType);
    if (!chain) LogError("chain for {} not found", description.entityType);
    if (chain && chain->isDragon && MergeController::PreferMergeFive()) return OnlyFiveMergeRules();
    return description.mergeRules ? *description.mergeRules : CommonMergeRules();
}

bool MergeCombinationHandler::CheckForOverlap(const MergeCombination& combination) const {
    if (!MergeController::MergeOnlyByOverlap()) return true;
    const Cell root = combination.rootCell;
    const bool overlaps = std::ranges::count(combination.secondaryCells, root) > 0 || IsPutBesideSleepers(combination);
    LogInfo("Check: {}, root: ({}, {}, {})", overlaps ? "True" : "False", root.x, root.y, root.z);
    return overlaps;
}

// Nothing can be dropped on top of what sleeps on dry land.
bool MergeCombinationHandler::IsPutBesideSleepers(const MergeCombination& combination) const {
    return combination.mergeType == MergeType::automatic &&
           std::ranges::all_of(combination.GetSecondaryEntities(), [this](const GameEntity* partner) {
               return manager.gameFieldController->IsEntityLocked(*partner);
           });
}

void MergeCombinationHandler::CalculateResult(MergeCombination& combination) const {
    const Mergeable& target = *combination.target->Get<Mergeable>();
    MergeResult& result = combination.result = {};
    result.fromEntityType = combination.target->Type();
    result.root = CalculateAnimationRoot(combination);

    const MergeSplit split = target.mergeRules->CheckCombination(combination.Count());
    if (!split) return;
    combination.PutNamedLast();
    result.success = combination.mergeType == MergeType::book || combination.mergeAllowed;
    result.used.assign(combination.items.begin(), combination.items.begin() + split.used);
    result.lefts.assign(combination.items.begin() + split.used, combination.items.end());
    result.numMerges = split.count;
    result.healPower = split.drop * target.spawnHealPower;

    const DropFormula* overridden = controller.OverrideRules.TryGetMergeFormula(result.fromEntityType);
    const DropFormula& formula = overridden ? *overridden : *target.mergeInto;
    EntityTypeList drop, bonus;
    for (int roll = 0; roll < split.drop; ++roll) formula.GenerateResult(roll < split.bonus ? bonus : drop, bonus);
    result.drop.AddRange(drop);
    result.bonusDrop.AddRange(bonus);

    result.namedByChance = std::ranges::all_of(result.used, IsNamedByChance);
    Entities eldestFirst = result.used;  // so the guide, who hatched before all others, keeps its name
    StableSortBy(eldestFirst, &GameEntity::CreationTime);
    for (const GameEntity* entity : eldestFirst)
        if (entity->description.canHaveName && IsNamedByChance(entity) == result.namedByChance)
            result.usedNames.push_back(entity->metaData->name);
}

Cell MergeCombinationHandler::CalculateAnimationRoot(const MergeCombination& combination) const {
    const GameFieldContentController& field = *manager.gameFieldController;
    const auto isOpen = [&field](Cell cell) { return field.IsCellOpen(cell); };
    if (combination.inAir || std::ranges::all_of(combination.rootArea, isOpen)) return combination.rootCell;

    for (const GameEntity* member : combination.GetSecondaryEntities())
        if (!field.IsEntityLocked(*member)) return member->layerInteraction->SnapTarget();
    return combination.rootCell;
}

}  // namespace Game
