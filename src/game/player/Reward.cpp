#include "game/player/Reward.h"

#include "analytics/AnalyticsValue.h"
#include "app/AppManager.h"
#include "game/player/ProfileManager.h"

namespace App {

Game::EntitiesListDescription Reward::Content() const {
    Game::EntitiesListDescription content;
    content.Add(entity, amount);
    return content;
}

void Reward::Apply() {
    Give();
    TakenEvent.Raise(*this, true);
}

void Reward::Refund() {
    TakeBack();
    TakenEvent.Raise(*this, false);
}

void Reward::Give() { AppManager::profile->AddRewardEntities(Content(), ProfileManager::RewardSource::Level); }

void Reward::TakeBack() { AppManager::profile->RemoveRewardEntities(Content(), ProfileManager::RewardSource::Level); }

Orvalib::OAEventParameters Reward::GetDescription() const { return {{"entity", entity}}; }

}  // namespace App
