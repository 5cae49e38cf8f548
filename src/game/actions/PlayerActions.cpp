// The game actions that count the player's progress, purse and sessions. They need no world.
#include "analytics/SessionTracker.h"
#include "app/AppManager.h"
#include "game/actions/GameEventHandler.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"

using App::AppManager;

namespace Game {
namespace {

using Handler = GameEventHandler;

App::CurrencyStorage& Purse(const Handler& handler) {
    return AppManager::currency->GetStorage(handler.filter).SimpleRead();
}

// Compares with the limit as it was at the start.
void FollowFullPurse(Handler& handler) {
    handler.On(Purse(handler).ChangeAmountEvent,
               [&handler](int) { handler.CountIf(Purse(handler).amount == handler.remembered); });
}

void CheckFullPurse(Handler& handler) {
    handler.remembered = Purse(handler).MaxAmount();
    handler.CountIf(Purse(handler).amount == handler.remembered);
}

const GameActionSources sources{
    {GameEvent::progress,
     [](Handler& handler) { handler.CountAmounts(AppManager::profile->LevelsProgressChangeEvent); },
     [](Handler& handler) { handler.Increment(AppManager::profile->LevelsProgress()); }},
    {GameEvent::currency_got, [](Handler& handler) { handler.CountAmounts(Purse(handler).ChangeAmountEvent); },
     [](Handler& handler) { handler.Increment(Purse(handler).amount); }},
    {GameEvent::currency_filled, FollowFullPurse, CheckFullPurse},
    {GameEvent::session_number, nullptr,
     [](Handler& handler) { handler.Increment(AppManager::profile->SessionNumber()); }},
    {GameEvent::session_index,
     [](Handler& handler) { handler.CountAmounts(AppManager::session->OnSessionIndexChanged); },
     [](Handler& handler) { handler.Increment(AppManager::session->Index()); }},
};

}  // namespace
}  // namespace Game
