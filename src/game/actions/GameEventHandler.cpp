#include "game/actions/GameEventHandler.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "game/core/GameEntity.h"
#include "game/core/GameManager.h"
#include "game/data/TechEntities.h"

namespace Game {
namespace {

using Filter = GameAction::Filter;

std::vector<GameActionSource>& AllSources() {
    static std::vector<GameActionSource> all;
    return all;
}

// A source that fails, for want of a world or a currency, is logged and counts nothing.
void RunSources(GameEventHandler& handler, GameActionSource::Step GameActionSource::* step) {
    for (const GameActionSource& source : AllSources())
        if (source.action == handler.action.name && source.*step) Guard([&] { (source.*step)(handler); });
}

}  // namespace

GameActionSources::GameActionSources(std::initializer_list<GameActionSource> sources) {
    AllSources().insert(AllSources().end(), sources);
}

bool GameActionSources::IsConnected(std::string_view action) {
    return std::ranges::count(AllSources(), action, &GameActionSource::action) > 0;
}

bool GameActionSources::CountsState(std::string_view action) {
    return std::ranges::any_of(AllSources(),
                               [&](const auto& source) { return source.action == action && source.initialCheck; });
}

std::optional<Cells> TryParseCellFilter(std::string_view filter) {
    Cells cells;
    if (filter.empty()) return cells;
    for (const std::string_view part : Split(filter, ',')) {
        const std::vector<std::string_view> numbers = Split(part, ':');
        if (numbers.size() < 2) return std::nullopt;
        const std::optional<int> x = TryParseInt(numbers[0]), y = TryParseInt(numbers[1]);
        if (!x || !y) return std::nullopt;
        cells.push_back({*x, *y, 0});
    }
    return cells;
}

GameEventHandler::GameEventHandler(const GameAction& action, std::string_view text) : action(action), filter(text) {
    if (action.filter == Filter::Cells) {
        if (const std::optional<Cells> listed = TryParseCellFilter(filter)) cells = *listed;
        else LogError("HealActionHandler filter parse error. input: {}", filter);
    } else if (action.filter == Filter::Entities || action.filter == Filter::EntitiesUnshown) {
        Guard([this] { entities = EntityFilter::Create(filter); });
    } else if (action.filter == Filter::TwoEntityFilters) {
        const std::vector<std::string_view> parts = Split(filter, '|');
        Guard([&] { entities = EntityFilter::Create(parts[0]); });
        if (parts.size() > 1) Guard([&] { subtracted = EntityFilter::Create(parts[1]); });
    }
}

void GameEventHandler::StartTracking() {
    if (!std::exchange(tracking, true)) RunSources(*this, &GameActionSource::subscribe);
    // Whoever heard of an amount that a source reported while subscribing may have stopped it again.
    if (!tracking) sources.Clear();
}

void GameEventHandler::StopTracking() {
    tracking = false;
    sources.Clear();
}

void GameEventHandler::InitialCheck() { RunSources(*this, &GameActionSource::initialCheck); }

EntityType GameEventHandler::GetPreview() const {
    if (action.filter == Filter::Cells) return TechEntities::HealPower;
    return action.filter == Filter::Entities ? entities.GetPreview() : EntityType::Null;
}

GameManager& GameEventHandler::World() const {
    if (!GameManager::current) throw DataError(fmt::format("The game action {} needs a running world", action.name));
    return *GameManager::current;
}

void GameEventHandler::Increment(int amount) {
    if (tracking && amount != 0) IncrementEvent.Raise(amount);
}

void GameEventHandler::CountIfMatches(const GameEntity& entity) { CountIf(entities.CheckEntity(entity)); }

}  // namespace Game
