#include "game/merge/twins/DoubleMergeProduct.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/merge/twins/DoubleMergeContainerController.h"

using namespace Game;

namespace App {

bool DoubleMergeProduct::IsStillOffered() const {
    return GameManager::current && GameManager::current->Get<DoubleMergeContainerController>()->IsOnOffer(containerId);
}

void DoubleMergeProduct::Apply() { GameManager::current->Get<DoubleMergeContainerController>()->OpenById(containerId); }

Orvalib::OAEventParameters DoubleMergeProduct::GetDescription() const { return {{"entityType", contentType}}; }

}  // namespace App
