/*
 * Rebuilds a saved world on a changed design, so that the player keeps healed land and belongings
 * while unexplored parts follow the design. Merge settles territories and terrain first, since
 * EntityMerger reads the merged cells to judge where a thing can stand. Then come the entities in
 * a fixed order: room for designed landmarks, the saved things, the designed ones, and last the
 * opened mists, lost keys and things without a place. The set of explored cells decides between
 * save and design. AddHidden works apart from this and adds to a save in place.
 */
#include "game/stage/StageMergeTool.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <ranges>

#include "app/AppManager.h"
#include "game/data/EntityFactory.h"
#include "game/data/FieldArea.h"
#include "game/data/TechEntities.h"
#include "game/land/FogOfWarManager.h"

namespace Game::StageMergeTool {
namespace {

using CellSet = OrderedSet<Cell>;
using Ground = OrderedMap<Cell, CellTerrainModel>;

// An entity as a world state holds it.
struct EntityProfile {
    // References, so what the profile was made from has to outlive it, also while it waits in a
    // list of EntityMerger.
    const std::string& id;
    const EntityDescription& description;
    const GameWorldState& state;
    FieldArea area;

    bool IsMist() const { return description.entityType == TechEntities::Mist; }
    bool IsTerritoryKey() const { return !description.territoryKey.empty(); }
    bool IsInBuffer() const { return area.root == GameContentLayer::buffer; }

    void CopyTo(GameWorldState& target) const {
        target.layer.map[id] = description.entityType;
        target.entities.CopyEntity(id, state.entities);
    }
};

std::optional<EntityProfile> TryCreate(const std::string& id, EntityType type, const GameWorldState& state) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    const LayerInteractionComponent* place = state.entities.layerInteraction.map.Find(id);
    // The place comes from the state but the size from the catalogue, so a saved thing whose size
    // has changed is placed by its new one.
    if (description && place)
        return EntityProfile{id, *description, state, {place->SnapTarget(), description->size.x, description->size.y}};
    LogError("Invalid entities state: no required components data. For: {}", type.ToString());
    return {};
}

// Callers compare the count with 0 to ask whether the area touches the cells, and with its size to
// ask whether it lies wholly on them.
int CountIn(const CellSet& cells, const FieldArea& area) {
    int count = 0;
    for (const Cell cell : area) count += cells.Contains(cell);
    return count;
}

Cell CellOf(const std::string& id, const GameWorldState& state) {
    const IsometricTransform* place = state.entities.position.map.Find(id);
    return place ? place->GetCell() : Cell{};
}

// An earlier version took gate and key also where no mist opened.
bool IsLostGate(const EntityProfile& gate, const GameWorldState& saved, const CellSet& explored) {
    // Four things must hold: the gate has a key type, it touches explored land, the save has no
    // entity of its type, and a mist that is still closed requires that type.
    const EntityType type = gate.description.entityType;
    if (gate.description.keyEntityType.empty() || CountIn(explored, gate.area) == 0) return false;
    for (const auto [id, savedType] : saved.layer.map)
        if (savedType == type) return false;
    for (const auto [id, mist] : saved.entities.mist.map) {
        const App::FogConfig* fog = mist.opened ? nullptr : App::AppManager::fogOfWar->TryGetTerritory(mist.name);
        if (fog && fog->KeyRequired == type.ToString()) return true;
    }
    return false;
}

CellSet CellsUnderClosedMist(const GameWorldState& state, const OrderedSet<std::string>& lifted = {}) {
    CellSet covered;
    for (const auto [id, mist] : state.entities.mist.map) {
        // The influence is relative to the mist's cell: with the mist at (3, 4), the offset (1, 0)
        // covers (4, 4).
        const Cell root = CellOf(id, state);
        if (!mist.opened && !lifted.Contains(mist.name))
            for (const Cell offset : mist.influence) covered.Add(root + offset);
    }
    return covered;
}

// Healed, and under no closed mist.
CellSet ExploredCells(const GameWorldState& state) {
    CellSet explored;
    for (const CellTerrainModel& cell : state.terrain.models)
        if (!cell.IsLocked()) explored.Add(cell.position);
    for (const Cell cell : CellsUnderClosedMist(state)) explored.Remove(cell);
    return explored;
}

// The cells that the design in between lacked, as the player left them. Those that come back under a mist which the
// player has never lifted are a new area.
Ground FormerGround(const GameWorldState& saved, const GameWorldState& design) {
    OrderedSet<std::string> lifted;
    for (const auto [id, mist] : saved.entities.mist.map)
        if (mist.opened) lifted.Add(mist.name);
    Ground former;
    // Of these cells only the position is known. The largest healSpent lets MergeCell cap them at
    // whatever the design now requires, and wasSuperDry keeps them from turning super dry again.
    for (const Cell cell : saved.terrain.knownElsewhere)
        former[cell] = {.healSpent = std::numeric_limits<int>::max(), .position = cell, .wasSuperDry = true};
    // Comes second, so that a full record replaces the made-up one for the same cell.
    for (const CellTerrainModel& cell : saved.terrain.formerGround) former[cell.position] = cell;
    for (const Cell cell : CellsUnderClosedMist(design, lifted)) former.Remove(cell);
    return former;
}

bool TakesHeal(const CellTerrainModel& cell) { return !cell.isDecorative && !cell.superDry; }

// What was healed stays healed, also where that now costs more.
CellTerrainModel MergeCell(const CellTerrainModel& old, CellTerrainModel designed) {
    designed.wasSuperDry = old.wasSuperDry;
    if (old.wasSuperDry) designed.superDry = false;
    // A cell healed at 5 that now requires 8 gets 8. One with 3 spent that now requires 2 gets 2,
    // and MergeTerrain passes on the third.
    if (!TakesHeal(designed)) designed.healSpent = 0;
    else designed.healSpent = old.IsHealed() ? designed.healRequired : std::min(old.healSpent, designed.healRequired);
    designed.healLent = designed.IsHealed() ? 0 : std::min(old.healLent, designed.healSpent);
    return designed;
}

// The cells that the player has worked on come first, so they are the first to get spare heal. Those of an earlier
// design come back as they were, and are charged for that: their heal was spare since, or has gone to others.
TerrainState MergeTerrain(const TerrainState& saved, const TerrainState& design, Ground healedCells) {
    // Counts heal that has no cell yet: what was spare, plus what the saved cells hold, minus what
    // the merged cells take over. With 4 spare and a cell that drops from 3 to 2, 4 + 3 - 2 = 5
    // are left for others. A cell raised from 5 to 8 is charged only its old 5.
    std::int64_t healToRestore = saved.spareHeal;
    for (const CellTerrainModel& cell : saved.models) {
        if (cell.isDecorative || (cell.healSpent < 1 && !cell.wasSuperDry)) continue;
        healedCells[cell.position] = cell;
        healToRestore += cell.healSpent;
    }

    TerrainState merged{.unlocking = saved.unlocking, .wanted = saved.wanted};
    for (const CellTerrainModel& cell : design.models | std::views::reverse) {
        const CellTerrainModel* old = healedCells.Find(cell.position);
        if (!old) continue;
        merged.models.push_back(MergeCell(*old, cell));
        healToRestore -= std::min(old->healSpent, merged.models.back().healSpent);
    }
    for (const CellTerrainModel& cell : design.models)
        if (!healedCells.Contains(cell.position)) merged.models.push_back(cell);

    // What is spare goes to dry cells. If more has come back than was spare, those return what they were lent.
    for (CellTerrainModel& cell : merged.models) {
        // A cell takes at most what it lacks and, while unfinished, returns at most what it was
        // lent; a finished one does neither. With 5 to restore, a cell lacking 3 takes 3 and
        // leaves 2. With -2, a cell that was lent 3 returns 2.
        const int most = TakesHeal(cell) ? cell.HealLeft() : 0, least = most > 0 ? -cell.healLent : 0;
        const int given = std::clamp<std::int64_t>(healToRestore, least, most);
        cell.healSpent += given;
        cell.healLent += given;
        healToRestore -= given;
    }
    // May be below zero if too little was lent to take back; the next merge starts from that debt.
    merged.spareHeal = healToRestore;
    return merged;
}

// What the player leaves behind where the merged world has no ground for it. What was healed comes back healed.
std::vector<CellTerrainModel> LeaveGround(Ground former, const TerrainState& saved, const TerrainState& merged,
                                          const CellSet& explored) {
    for (CellTerrainModel cell : saved.models) {
        if (cell.isDecorative) continue;
        // The lent part of an unfinished cell is not the player's own work on it, so the cell is
        // not charged for it when it comes back.
        if (!cell.IsHealed()) cell.healSpent -= cell.healLent;
        cell.healLent = 0;
        // Marks explored cells that needed no heal as well, or the next line would forget them.
        cell.wasSuperDry |= explored.Contains(cell.position);
        if (cell.healSpent > 0 || cell.wasSuperDry) former[cell.position] = cell;
    }
    for (const CellTerrainModel& cell : merged.models)
        if (!cell.isDecorative) former.Remove(cell.position);
    std::vector<CellTerrainModel> left;
    for (const auto [position, cell] : former) left.push_back(cell);
    return left;
}

bool LosesLand(const TerrainState& saved, const TerrainState& merged) {
    // A cell also counts as lost if it is still there but has become decorative or super dry.
    CellSet healable;
    for (const CellTerrainModel& cell : merged.models)
        if (TakesHeal(cell)) healable.Add(cell.position);
    return std::ranges::any_of(saved.models, [&](const CellTerrainModel& cell) {
        return cell.healSpent > 0 && TakesHeal(cell) && !healable.Contains(cell.position);
    });
}

// What a design in between lacks stays revived.
auto MergeTerritories(const GameWorldState& saved, const GameWorldState& design) {
    auto territories = design.territories;
    for (const GameWorldState::TerritoryState& old : saved.territories) {
        const auto same = std::ranges::find(territories, old.name, &GameWorldState::TerritoryState::name);
        if (same == territories.end()) territories.push_back(old);
        else same->revived |= old.revived;
    }
    return territories;
}

// Fills the emptied layer of the merged state and relies on the order of calls in Merge.
// ReserveFor shrinks the land before CanStay tests it, TakeSaved collects the keys and mists that
// TakeDesigned looks up, and Relocate needs to know every occupied cell.
class EntityMerger {
public:
    // The merged state has its terrain already.
    EntityMerger(GameWorldState& merged, const CellSet& explored) : merged(merged), explored(explored) {
        for (const CellTerrainModel& cell : merged.terrain.models) {
            land.Add(cell.position);
            if (!cell.IsLocked()) healedLand.Add(cell.position);
        }
    }

    // Before the player's things, which make way for it.
    void ReserveFor(const EntityProfile& landmark) {
        if (!landmark.description.InLayer()) return;
        // CanStay wants the whole area on land, so one shared cell is enough to make a saved thing
        // homeless.
        for (const Cell cell : landmark.area) land.Remove(cell);
        Occupy(landmark.area);
    }

    void GiveBack(const EntityProfile& gate) {
        ReserveFor(gate);
        // Copied under its design id, by which TakeDesigned later sees that the gate is already
        // there.
        gate.CopyTo(merged);
        lostKeys.push_back(gate.description.keyEntityType);
    }

    void TakeSaved(const EntityProfile& entity) {
        if (entity.IsTerritoryKey()) {
            // Only the progress is remembered. The landmark itself comes from the design, and
            // TakeKey joins the two.
            savedKeys[entity.description.territoryKey] = entity.state.entities.territoryKeys.GetState(entity.id);
        } else if (entity.IsMist()) {
            const MistGenerator* mist = entity.state.entities.mist.GetState(entity.id);
            // A closed mist is dropped here, since the design brings its own version.
            if (mist && mist->opened) openedMists.push_back({entity, mist->name});
        } else if (!entity.description.InLayer() || entity.IsInBuffer()) {
            entity.CopyTo(merged);
        } else if (CountIn(explored, entity.area) > 0) {
            // Off explored land a saved thing is part of the old design and is dropped. A homeless
            // one is copied too, so that Relocate has only to move it.
            entity.CopyTo(merged);
            if (CanStay(entity.area)) Occupy(entity.area);
            else homeless.push_back(entity);
        }
    }

    // What the catalogue lacks takes no room, and goes back to its place if that is still there then. A landmark waits
    // for a design that has it.
    void TakeUnknown(const std::string& id, EntityType type, const GameWorldState& saved) {
        const LayerInteractionComponent* place = saved.entities.layerInteraction.map.Find(id);
        if (!place) return;
        const FieldArea area{place->SnapTarget(), place->size.x, place->size.y};
        // Landmarks, things in the buffer and things outside the layer are kept wherever they are.
        // The size is the saved one, as there is no description to ask.
        const bool needsGround = place->LayerChild() && area.root != GameContentLayer::buffer &&
                                 !saved.entities.territoryKeys.map.Contains(id);
        if (needsGround && CountIn(explored, area) == 0) return;
        merged.layer.map[id] = type;
        merged.entities.CopyEntity(id, saved.entities);
        if (!needsGround || CanStay(area)) return;
        MoveTo(GameContentLayer::buffer, id);
        merged.layer.homeless.push_back({type, id});
    }

    void TakeDesigned(const EntityProfile& entity) {
        if (entity.IsTerritoryKey()) return TakeKey(entity);
        if (entity.IsMist()) return TakeMist(entity);
        const bool playerHasIt = merged.layer.map.Contains(entity.id);
        // What the design has on explored land but the save lacks is gone by the player's doing,
        // and would otherwise come back with each merge.
        const bool isPlayersLand = CountIn(explored, entity.area) > 0 || CountIn(occupied, entity.area) > 0;
        if (!entity.description.InLayer() || playerHasIt || isPlayersLand) return;
        entity.CopyTo(merged);
        Occupy(entity.area);
    }

    // A design may lack a mist that comes back in a later one, and must then still be open.
    void KeepOpenedMists() {
        for (const OpenedMist& mist : openedMists)
            if (!mist.isInDesign && !merged.layer.map.Contains(mist.entity.id)) mist.entity.CopyTo(merged);
    }

    // Unless the player will still find one.
    void GiveBackKeys() {
        // Runs after the designed things are in, so a key that lies in a new area counts as well.
        for (const auto [id, type] : merged.layer.map) std::erase(lostKeys, type);
        for (const EntityType key : lostKeys) merged.layer.homeless.push_back({key});
    }

    void Relocate() {
        if (homeless.empty()) return;
        // Taken from the merged state, not from the save: a new mist or dry land must not receive
        // anything. The mists have to be in place by now.
        CellSet emptyCells = ExploredCells(merged);
        for (const Cell cell : occupied) emptyCells.Remove(cell);
        for (const EntityProfile& entity : homeless)
            if (!FindPlaceFor(entity, emptyCells))
                merged.layer.homeless.push_back({entity.description.entityType, entity.id});
    }

private:
    struct OpenedMist {
        EntityProfile entity;
        std::string name;
        bool isInDesign = false;
    };

    // Left on dry land, a thing would be taken for a part of the old design at the next merge, and dropped.
    bool CanStay(const FieldArea& area) const {
        // A thing of 2 by 2 needs all four cells as land but only one of them healed.
        return CountIn(land, area) == area.Size() && CountIn(healedLand, area) > 0;
    }

    void Occupy(const FieldArea& area) {
        for (const Cell cell : area) occupied.Add(cell);
    }

    void TakeKey(const EntityProfile& entity) {
        entity.CopyTo(merged);
        const std::string& territory = entity.description.territoryKey;
        TerritoryKey& key = merged.entities.territoryKeys.map[entity.id];
        // Without a saved key for the territory this is null, and the design's values stay.
        if (const TerritoryKey* old = savedKeys[territory]) {
            key.jobDone = old->jobDone;
            key.isManuallyLocked = old->isManuallyLocked;
            key.revived = old->revived;
            key.constructionStartTime = old->constructionStartTime;
        }
        // The territory remembers it, also while a design lacks the landmark.
        key.revived |= std::ranges::any_of(merged.territories, [&](const GameWorldState::TerritoryState& each) {
            return each.name == territory && each.revived;
        });
    }

    // No mist comes back over land that the player knows.
    void TakeMist(const EntityProfile& entity) {
        entity.CopyTo(merged);
        MistGenerator& mist = merged.entities.mist.map[entity.id];
        const Cell root = CellOf(entity.id, merged);
        // A mist over four cells, one of them explored, keeps three. If none is left it counts as
        // opened, as it has nothing to hide.
        std::erase_if(mist.influence, [&](Cell offset) { return explored.Contains(root + offset); });
        if (mist.influence.empty()) mist.opened = true;
        // Matched by name, so the mist stays open even if its id has changed.
        for (OpenedMist& old : openedMists)
            if (old.name == mist.name) mist.opened = old.isInDesign = true;
    }

    bool FindPlaceFor(const EntityProfile& entity, CellSet& emptyCells) {
        FieldArea area = entity.area;
        for (const Cell root : emptyCells) {
            area.root = root;
            if (CountIn(emptyCells, area) < area.Size()) continue;
            // Takes the cells from the next homeless thing. This changes the set being looped
            // over, so the search has to end here.
            for (const Cell cell : area) emptyCells.Remove(cell);
            MoveTo(root, entity.id);
            return true;
        }
        return false;
    }

    void MoveTo(Cell cell, const std::string& id) {
        // Both must agree: CellOf reads the position, while TryCreate takes the area from the snap
        // target.
        merged.entities.position.map[id].SetPosition(cell);
        merged.entities.layerInteraction.map[id].SetSnapTarget(cell);
    }

    GameWorldState& merged;
    const CellSet& explored;   // in the save
    CellSet land, healedLand;  // of the merged world; the first without that of its landmarks
    CellSet occupied;
    OrderedMap<std::string, const TerritoryKey*> savedKeys;  // by territory
    std::vector<OpenedMist> openedMists;                     // in the save
    std::vector<EntityProfile> homeless;
    EntityTypeList lostKeys;
};

}  // namespace

Merged Merge(const GameWorldState& saved, const GameWorldState& design) {
    GameWorldState merged = saved.Copy();
    // The layer and the entities start empty except for what an earlier merge could not place or
    // read; the rest of the copy stays as saved.
    merged.layer = {.homeless = saved.layer.homeless};
    merged.entities = {.unknown = saved.entities.unknown};
    merged.territories = MergeTerritories(saved, design);
    CellSet explored = ExploredCells(saved);
    Ground former = FormerGround(saved, design);
    merged.terrain = MergeTerrain(saved.terrain, design.terrain, former);
    merged.terrain.formerGround = LeaveGround(former, saved.terrain, merged.terrain, explored);
    // What remains in former after this is ground that the design has brought back. Its healed
    // cells count as explored, so no designed things are put there and mists draw back from it.
    for (const CellTerrainModel& cell : merged.terrain.formerGround) former.Remove(cell.position);
    for (const auto [position, cell] : former)
        if (cell.IsHealed()) explored.Add(position);

    std::vector<EntityProfile> designed;
    for (const auto [id, type] : design.layer.map)
        if (const auto entity = TryCreate(id, type, design)) designed.push_back(*entity);

    EntityMerger entities(merged, explored);
    for (const EntityProfile& entity : designed)
        if (entity.IsTerritoryKey()) entities.ReserveFor(entity);
        else if (IsLostGate(entity, saved, explored)) entities.GiveBack(entity);
    // Unknown types are sorted out first, because TryCreate needs a description and would drop
    // them.
    for (const auto [id, type] : saved.layer.map)
        if (!EntityFactory::Current().ValidateType(type)) entities.TakeUnknown(id, type, saved);
        else if (const auto entity = TryCreate(id, type, saved)) entities.TakeSaved(*entity);
        else LogError("Exclude broken entity from save file: {}", type.ToString());
    for (const EntityProfile& entity : designed) entities.TakeDesigned(entity);
    entities.KeepOpenedMists();
    entities.GiveBackKeys();
    entities.Relocate();
    // Has to be worked out before merged is moved from.
    const bool losesLand = LosesLand(saved.terrain, merged.terrain);
    return {std::move(merged), losesLand};
}

void AddHidden(GameWorldState& saved, const GameWorldState& design) {
    // Judged by the save's own mists, and by the root cell of each thing alone. Ids that the save
    // already has are left as they are.
    const CellSet covered = CellsUnderClosedMist(saved);
    for (const auto [id, type] : design.layer.map) {
        const auto entity = saved.layer.map.Contains(id) ? std::nullopt : TryCreate(id, type, design);
        if (entity && entity->description.InLayer() && covered.Contains(entity->area.root)) entity->CopyTo(saved);
    }
}

}  // namespace Game::StageMergeTool
