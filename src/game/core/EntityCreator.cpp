#include "game/core/EntityCreator.h"

#include <algorithm>
#include <ranges>

#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/components/EntitySource.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityDescription.h"
#include "game/data/GameTools.h"

namespace Game {
namespace {

// One call of Spawn.
class Batch {
public:
    explicit Batch(const EntityCreator& request) : request(request) {}

    SpawnResult Spawn(std::vector<LazyEntity> items) {
        source = request.position ? *request.position : ChooseSource(items);
        spawned.source = SourceCell();
        SpawnSpecialTypes(items);
        candidates = FindCandidates();
        for (const LazyEntity& item : items | std::views::reverse) {
            GameEntity* entity = LayerInteractionController::IsLayerChild(item.type) ? Land(item) : Release(item);
            if (entity) {
                spawned.result.push_back(entity);
                spawned.abstractResult.Add(item.type, 1);
            } else {
                spawned.lefts.push_back(item);
            }
        }
        std::ranges::reverse(spawned.lefts);
        DealWithLefts();
        return std::move(spawned);
    }

    SpawnResult Pack(const std::vector<LazyEntity>& items) {
        source = request.position.value_or(Vector3());
        spawned.lefts = items;
        PackLefts(0);
        return std::move(spawned);
    }

private:
    Cell SourceCell() const { return {RoundToInt(source.x), RoundToInt(source.y), RoundToInt(source.z)}; }

    void SpawnSpecialTypes(std::vector<LazyEntity>& items) {
        const auto takeOut = [&items](EntityType type) {
            return static_cast<int>(
                std::erase_if(items, [type](const LazyEntity& item) { return item.type == type && !item.instance; }));
        };
        takeOut(TechEntities::_Empty);
        if (const int heal = takeOut(TechEntities::HealPower)) {
            layer.HealSpawnedEvent.Raise(heal, SourceCell());
            spawned.abstractResult.Add(TechEntities::HealPower, heal);
        }
        for (const EntityType& type : TechCurrencyEntities::All)
            if (const int amount = takeOut(type))
                layer.CurrencySpawnedEvent.Raise(*TechCurrencyEntities::TryGetCurrency(type), amount, SourceCell());
        layer.SetUnknownAside(items);
    }

    // Things that lie far apart count more than a way to the place.
    Vector3 ChooseSource(const std::vector<LazyEntity>& items) const {
        const Vector3 middle = CameraController::GetIsometricPositionUnderCamera();
        Vector3 best = CellAt(middle);
        float leastEffort = std::numeric_limits<float>::max();
        for (const Cell cell : field.GetSortedEmptyCells(CellAt(middle)).cells) {
            const float way = glm::distance(Vector2(cell), Vector2(middle));
            if (way >= leastEffort) continue;
            const float effort = way + 2 * Spread(items, cell);
            if (effort < leastEffort) leastEffort = effort, best = cell;
        }
        return best;
    }

    // How far from the cell the last of them would land.
    float Spread(const std::vector<LazyEntity>& items, Cell from) const {
        constexpr float homeless = 100;
        CandidateCells cells = field.GetSortedEmptyCells(from);
        float spread = 0;
        for (const LazyEntity& item : items | std::views::reverse) {
            if (!LayerInteractionController::IsLayerChild(item.type)) continue;
            const std::optional<Cell> place = field.FindPlaceInEmptyCells(item.type, cells);
            spread = place ? std::max(spread, glm::distance(Vector2(*place), Vector2(from))) : spread + homeless;
        }
        return spread;
    }

    CandidateCells FindCandidates() const {
        CandidateCells found{request.dropArea ? *request.dropArea : field.GetEmptyCells()};
        field.SortForLanding(found.cells, SourceCell());
        return found;
    }

    // Moves the item's existing entity to the source cell, or creates a new one there.
    GameEntity* Take(const LazyEntity& item) const {
        GameEntity* known = item.instance && !item.instance->destroyed ? item.instance.Get() : layer.GetEntity(item.id);
        const auto prepare = [this](GameEntity& made) {
            if (made.view && request.useSpecialCreationAnimation)
                made.view->BornAnimation = EntityViewAnimationBorn(true);
        };
        if (!known) return layer.Create(item.type, SourceCell(), prepare);
        if (known->description.InLayer()) known->SetPosition(SourceCell());
        else known->SetCell(SourceCell());
        return known;
    }

    GameEntity* Land(const LazyEntity& item) {
        const std::optional<Cell> place = field.FindPlaceInEmptyCells(item.type, candidates);
        if (!place || !layer.MayCreateAt(item.type, *place)) return nullptr;
        if (!request.position) source = *place;
        GameEntity* entity = Take(item);
        if (!entity) return nullptr;

        entity->isometric->SetAltitude(request.altitude);
        if (request.useSpecialCreationAnimation) entity->SetPosition(*place);
        entity->layerInteraction->SetSnapTarget(*place);
        spawned.ways.push_back(entity->layerInteraction->SnapToGrid());
        return entity;
    }

    GameEntity* Release(const LazyEntity& item) const {
        return layer.MayCreateAt(item.type, SourceCell()) ? Scatter(Take(item), request.airDropPositionNoise) : nullptr;
    }

    // What can be carried keeps apart in the air, or one would hide the other: the more tries, the farther away.
    GameEntity* Scatter(GameEntity* entity, float noise) const {
        constexpr float apart = 0.7f;
        constexpr int mostTries = 20;
        if (!entity) return nullptr;
        const Entities others = layer.GetEntities([entity](const GameEntity& other) {
            return &other != entity && other.description.draggable && !other.IsOnGround();
        });
        Vector3 place{};
        const auto isHidden = [&](const GameEntity* other) {
            return glm::distance(Vector2(other->Position()), Vector2(place)) < apart;
        };
        int tries = 0;
        do place = GameTools::RandomGroundedPositionAround(source, std::max(noise, 0.1f * static_cast<float>(tries)));
        while (std::ranges::any_of(others, isHidden) && ++tries < mostTries);
        entity->isometric->SetGroundedPosition(place);
        return entity;
    }

    void DealWithLefts() {
        const auto [cause, isPlayerTap] = request.causeParams;
        if (request.useOrbForLefts) PackLefts(request.airDropPositionNoise);
        if (!cause || spawned.lefts.empty()) return;
        if (isPlayerTap) field.DispatchNoPlace(*cause);
        else field.DispatchNoPlaceWithDelay(*cause);
    }

    void PackLefts(float noise) {
        if (spawned.lefts.empty() || !layer.packIntoOrb) return;
        GameEntity* orb = layer.packIntoOrb(request.useOrbType, spawned.lefts, SourceCell());
        if (!orb) return;
        spawned.result.push_back(Scatter(orb, noise));
        spawned.lefts.clear();
    }

    const EntityCreator& request;
    GameContentLayer& layer = *GameManager::current->contentLayer;
    GameFieldContentController& field = *GameManager::current->gameFieldController;
    Vector3 source{};
    CandidateCells candidates;
    SpawnResult spawned;
};

}  // namespace

SpawnResult EntityCreator::Spawn(std::vector<LazyEntity> items) const { return Batch(*this).Spawn(std::move(items)); }

SpawnResult EntityCreator::Spawn(const EntityTypeList& types) const { return Spawn(PackOf(types)); }

SpawnResult EntityCreator::SpawnOrb(const std::vector<LazyEntity>& items) const { return Batch(*this).Pack(items); }

}  // namespace Game
