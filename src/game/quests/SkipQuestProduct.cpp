#include "game/quests/SkipQuestProduct.h"

#include "analytics/AnalyticsValue.h"
#include "game/quests/GameQuestController.h"

namespace Game {

bool SkipQuestProduct::IsStillOffered() const {
    const GameQuestController* quests = GameQuestController::Current();
    return quests && quests->GetQuestState(uid) == GameQuestState::Active;
}

void SkipQuestProduct::Apply() { GameQuestController::Current()->ForceComplete(uid); }

Orvalib::OAEventParameters SkipQuestProduct::GetDescription() const { return {{"quest", uid.ToString()}}; }

}  // namespace Game
