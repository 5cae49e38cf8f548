#include "game/core/board/Rearrangement.h"

#include "engine/data/StableSort.h"
#include "framework/collections/ListExtender.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {
namespace {

constexpr int mostPushes = 3;  // one thing pushes the next

// Side by side, or one on the other; corners do not count.
bool Touch(const FieldArea& one, const FieldArea& other) {
    const auto overlap = [](int end, int length, int otherEnd, int otherLength) {
        return std::min(end, otherEnd) - std::max(end - length, otherEnd - otherLength);
    };
    const int x = overlap(one.root.x, one.width, other.root.x, other.width);
    const int y = overlap(one.root.y, one.height, other.root.y, other.height);
    return x >= 0 && y >= 0 && x + y > 0;
}

}  // namespace

// As few as possible are pushed aside. Where there is no room beside a pair's other half at all, that comes along.
bool Rearrangement::MoveWithItsLike(GameEntity& entity) {
    for (int pushes = 0; pushes <= mostPushes; ++pushes)
        if (GiveWay(entity, pushes)) return true;
    const Entities likes = LikesBeside(entity, AreaOf(entity));
    return likes.size() == 1 && MoveBoth(entity, *likes.front());
}

bool Rearrangement::MoveToFreePlace(GameEntity& entity, bool othersMakeWay) {
    const Cells cells = FreeCells(entity);
    return std::ranges::any_of(cells, [&](Cell cell) { return Take(entity, cell, othersMakeWay ? mostPushes : 0); });
}

bool Rearrangement::GiveWay(GameEntity& entity, int pushes) {
    const Entities likes = LikesBeside(entity, AreaOf(entity));
    return likes.empty() ? MoveToFreePlace(entity) : TakePlaceBeside(likes, entity, pushes);
}

bool Rearrangement::TakePlaceBeside(const Entities& likes, GameEntity& entity, int pushes) {
    return std::ranges::any_of(PlacesBeside(likes, entity), [&](Cell place) { return Take(entity, place, pushes); });
}

bool Rearrangement::MoveBoth(GameEntity& entity, GameEntity& like) {
    if (!MayBePushed(like)) return false;
    const std::size_t movesBefore = moves.size();
    for (const Cell cell : FreeCells(entity)) {
        if (Take(entity, cell, mostPushes) && !Moves(like) && TakePlaceBeside({&entity}, like, mostPushes)) return true;
        moves.resize(movesBefore);
    }
    return false;
}

bool Rearrangement::Take(GameEntity& entity, Cell place, int pushes) {
    const std::size_t movesBefore = moves.size();
    moves.push_back({&entity, place});
    const Cells area = AreaOf(entity).GetCells();
    const auto makesWay = [&](GameEntity* other) {
        if (other == &entity) return true;
        const bool isTooLarge = AreaOf(*other).Size() > AreaOf(*moves.front().entity).Size();
        return pushes > 0 && !isTooLarge && other->Type() != entity.Type() && MayBePushed(*other) &&
               GiveWay(*other, pushes - 1);
    };
    const bool taken =
        std::ranges::all_of(area, [&](Cell cell) { return manager.gameFieldController->IsCellOpen(cell); }) &&
        std::ranges::all_of(area, [&](Cell cell) { return std::ranges::all_of(StandingOn(cell), makesWay); });
    if (!taken) moves.resize(movesBefore);
    return taken;
}

// Who has its like on two sides holds them together.
bool Rearrangement::MayBePushed(const GameEntity& entity) const {
    return !Moves(entity) && !Orvalib::Contains(staying, &entity) &&
           !manager.gameFieldController->HoldsItsPlace(entity) && LikesBeside(entity, AreaOf(entity)).size() < 2;
}

// The nearest first, and of those equally near the one where most of its like are.
Cells Rearrangement::PlacesBeside(const Entities& likes, const GameEntity& entity) const {
    const FieldArea area = AreaOf(entity);
    Cells places;
    for (const GameEntity* like : likes) {
        const FieldArea beside = AreaOf(*like);
        for (int x = beside.root.x - beside.width; x <= beside.root.x + area.width; ++x)
            for (int y = beside.root.y - beside.height; y <= beside.root.y + area.height; ++y)
                if (Touch(LayerInteractionController::GetArea({x, y, 0}, entity), beside)) places.push_back({x, y, 0});
    }
    StableSortBy(places, [&](Cell place) {
        return std::pair(glm::distance(Vector2(place), Vector2(area.root)),
                         -std::ssize(LikesBeside(entity, LayerInteractionController::GetArea(place, entity))));
    });
    return places;
}

// In the order of the field; none if the entity would need the reserve. Those that it stands on itself count, for a
// large thing may move by less than its size; but it does leave its place.
Cells Rearrangement::FreeCells(const GameEntity& entity) const {
    Cells cells = manager.gameFieldController->GetEmptyCells();
    for (const Cell cell : LayerInteractionController::GetAreaInField(entity)) cells.push_back(cell);
    for (const auto& [moved, place] : moves)
        for (const Cell cell : LayerInteractionController::GetAreaInField(*moved))
            if (!Orvalib::Contains(cells, cell)) cells.push_back(cell);
    const auto isOther = [&entity](const GameEntity* each) { return each != &entity; };
    std::erase_if(cells, [&](Cell cell) { return std::ranges::any_of(StandingOn(cell), isOther); });
    const FieldArea area = AreaOf(entity);
    if (std::ssize(cells) - manager.gameFieldController->minEmptyCellCount < area.Size()) return {};
    std::erase(cells, area.root);
    manager.gameFieldController->SortForLanding(cells, area.root);
    return cells;
}

const Rearrangement::Move* Rearrangement::MoveOf(const GameEntity& entity) const {
    return Orvalib::TryFind(moves, [&entity](const Move& move) { return move.entity == &entity; });
}

FieldArea Rearrangement::AreaOf(const GameEntity& entity) const {
    const Move* move = MoveOf(entity);
    return LayerInteractionController::GetArea(move ? move->place : entity.layerInteraction->SnapTarget(), entity);
}

Entities Rearrangement::StandingOn(Cell cell) const {
    Entities standing = manager.gameFieldController->GetEntities(cell);
    std::erase_if(standing, [this](const GameEntity* entity) { return Moves(*entity); });
    for (const Move& move : moves)
        if (AreaOf(*move.entity).Contains(cell)) standing.push_back(move.entity);
    return standing;
}

Entities Rearrangement::LikesBeside(const GameEntity& entity, const FieldArea& area) const {
    if (!entity.description.mergeableInto) return {};
    Entities likes = manager.contentLayer->GetEntities(entity.Type());
    std::erase_if(likes, [&](const GameEntity* other) {
        const FieldArea place = AreaOf(*other);
        return other == &entity || !manager.gameFieldController->HasCell(place.root) || !Touch(place, area);
    });
    return likes;
}

}  // namespace Game
