#pragma once

#include "engine/core/Event.h"
#include "game/actions/GameEvent.h"
#include "game/data/Cell.h"
#include "game/data/EntityFilter.h"

namespace Game {

class GameEntity;
class GameManager;

// Listens to the game for one action with one filter, and reports amounts to its tracker. What it listens to is told by
// the GameActionSources of that action; an action without a source counts nothing.
class GameEventHandler {
public:
    // A filter that cannot be read is logged. Entities then never match, and every cell does.
    GameEventHandler(const GameAction& action, std::string_view filter);

    void StartTracking();
    void StopTracking();
    // Counts what is true already.
    void InitialCheck();
    // The type that pictures the goal; there may be none.
    EntityType GetPreview() const;

    Event<int> IncrementEvent;  // negative when something is undone

    // ---- For sources ----

    // Throws when no world runs.
    GameManager& World() const;

    // Subscribes until tracking stops.
    template <class Source, class Callback>
    void On(Source& event, Callback callback) {
        sources += event.Subscribe(std::move(callback));
    }
    void CountEach(auto& event) {
        On(event, [this](const auto&...) { Increment(); });
    }
    void CountAmounts(Event<int>& event) {
        On(event, [this](int amount) { Increment(amount); });
    }

    void Increment(int amount = 1);
    void CountIf(bool holds) { Increment(holds ? 1 : 0); }
    void CountIfMatches(const GameEntity& entity);

    const GameAction& action;
    const std::string filter;
    EntityFilter entities, subtracted;  // the filter as read; the second is the part behind the | of compareCount
    Cells cells;
    Cell lastHandledPosition{};
    int remembered = 0;  // for a source that compares with what it saw last

private:
    Subscriptions sources;
    bool tracking = false;
};

// The cells of a filter such as "3:4,5:6"; none when it is malformed.
std::optional<Cells> TryParseCellFilter(std::string_view filter);

struct GameActionSource {
    using Step = void (*)(GameEventHandler& handler);

    std::string_view action;
    Step subscribe = nullptr;
    Step initialCheck = nullptr;  // only for actions that count a state
};

// Connects actions to the part of the game that they count, from any source file. An action may have several sources.
//
//     const GameActionSources sources{
//         {GameEvent::daily_reward_claimed,
//          [](GameEventHandler& handler) { handler.CountEach(AppManager::dailyRewardsManager->RewardClaimEvent); },
//          [](GameEventHandler& handler) { handler.CountIf(AppManager::dailyRewardsManager->DaysPassed() > 0); }},
//     };
struct GameActionSources {
    GameActionSources(std::initializer_list<GameActionSource> sources);
    static bool IsConnected(std::string_view action);
    // Whether a new tracker finds by itself what has happened before its start.
    static bool CountsState(std::string_view action);
};

}  // namespace Game
