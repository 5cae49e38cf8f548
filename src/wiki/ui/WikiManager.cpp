#include "wiki/ui/WikiManager.h"

#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "game/data/EntityFactory.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/WikiRewardsConfig.h"
#include "wiki/ui/MainWikiDialog.h"
#include "wiki/ui/WikiDialog.h"

using namespace Game;

namespace App {
namespace {

template <class TDialog>
void HideIfOpen() {
    if (auto* dialog = AppManager::dialogManager->FindDialog<TDialog>()) dialog->Hide();
}

}  // namespace

APP_MODULE(WikiManager, wikiManager, resourceProvider)

void WikiManager::ShowWiki() {
    if (const EntityType newest = AppManager::knownEntitiesController->GetNewEntity()) ShowEntity(newest);
    else ShowMainWiki();
}

// The new page opens before the old one closes, or a queued dialog would slip in between.
void WikiManager::ShowEntity(EntityType type) {
    AppManager::dialogManager->ShowDialog<WikiDialog>({type}, UI::Above);
    HideIfOpen<MainWikiDialog>();
}

void WikiManager::ShowMainWiki(EntityChainId chain) {
    AppManager::dialogManager->ShowDialog<MainWikiDialog>({chain}, UI::Above);
}

void WikiManager::ReopenWiki() {
    HideIfOpen<WikiDialog>();
    HideIfOpen<MainWikiDialog>();
    ShowWiki();
}

void WikiManager::EntityShown(EntityType type) { AppManager::knownEntitiesController->OnNewEntityShown(type); }

int WikiManager::GetOpenEntityRewardValue(EntityType type) const {
    const auto* rewards = AppManager::configManager->TryGet<WikiRewardsConfig>();
    if (!rewards) return 0;
    const GameEntityChain* chain = EntityFactory::Current().TryGetChain(type);
    return chain ? rewards->RewardAt(chain->GetEntityIndex(type), chain->Length()) : rewards->RewardAt(0, 0);
}

}  // namespace App
