// The game actions that count life force, mists and territories.
#include "game/actions/GameEventHandler.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoriesController.h"
#include "game/land/TerritoryKeyController.h"

namespace Game {
namespace {

using Handler = GameEventHandler;

LifeForceController& LifeForce(const Handler& handler) { return *handler.World().Get<LifeForceController>(); }

void FollowLifeForce(Handler& handler) {
    handler.CountAmounts(LifeForce(handler).IncreaseEvent);
    handler.On(LifeForce(handler).DecreaseEvent, [&handler](int amount) { handler.Increment(-amount); });
}

void CountLifeForce(Handler& handler) { handler.Increment(LifeForce(handler).TotalForce()); }

void CheckMistReady(Handler& handler) {
    const std::optional<int> power = handler.World().mistController->TryGetMistPower(handler.filter);
    handler.CountIf(!handler.filter.empty() && power && LifeForce(handler).TotalForce() >= *power);
}

void FollowMistReady(Handler& handler) {
    handler.On(LifeForce(handler).UpdateEvent, [&handler] { CheckMistReady(handler); });
}

template <Event<const std::string&> MistController::* event>
void FollowMists(Handler& handler) {
    handler.On(handler.World().mistController->*event, [&handler](const std::string& mist) {
        handler.CountIf(handler.filter.empty() || mist == handler.filter);
    });
}

void CheckMistRemoved(Handler& handler) {
    handler.CountIf(!handler.filter.empty() && handler.World().mistController->IsMistRemoved(handler.filter));
}

template <class State>
void CountEntering(Handler& handler, Event<const std::string&, State>& event, State wanted) {
    handler.On(event, [&handler, wanted](const std::string& territory, State state) {
        handler.CountIf(state == wanted && territory == handler.filter);
    });
}

void FollowTerritory(Handler& handler) {
    CountEntering(handler, handler.World().Get<TerritoriesController>()->TerritoryStateUpdateEvent,
                  TerritoryState::Revived);
}

template <TerritoryKeyState state>
void FollowKey(Handler& handler) {
    CountEntering(handler, handler.World().Get<TerritoryKeyController>()->TerritoryKeyUpdatedStateEvent, state);
}

bool IsUnlocked(const TerritoryKey& key) { return !key.Locked() && !key.ReadyToRevive(); }
bool IsFixed(const TerritoryKey& key) { return key.jobDone >= key.jobRequired || key.revived; }
bool IsRevived(const TerritoryKey& key) { return key.revived; }

template <bool (*holds)(const TerritoryKey&)>
void CheckKey(Handler& handler) {
    const TerritoryKey* key = handler.World().Get<TerritoryKeyController>()->TryGetTerritoryKey(handler.filter);
    handler.CountIf(key && holds(*key));
}

const GameActionSources sources{
    {GameEvent::got_life_force, FollowLifeForce, CountLifeForce},
    {GameEvent::mist_ready_to_clear, FollowMistReady, CheckMistReady},
    {GameEvent::mist_removed, FollowMists<&MistController::RemoveEvent>, CheckMistRemoved},
    {GameEvent::mist_cleared, FollowMists<&MistController::ClearedEvent>, CheckMistRemoved},
    {GameEvent::territory_revived, FollowTerritory},
    {GameEvent::territory_key_unlocked, FollowKey<TerritoryKeyState::ReadyToBeFixed>, CheckKey<IsUnlocked>},
    {GameEvent::territory_key_fixed, FollowKey<TerritoryKeyState::ReadyToRevive>, CheckKey<IsFixed>},
    {GameEvent::territory_key_revived, FollowKey<TerritoryKeyState::Revived>, CheckKey<IsRevived>},
};

}  // namespace
}  // namespace Game
