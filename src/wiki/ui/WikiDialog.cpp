#include "wiki/ui/WikiDialog.h"

#include "app/localization/PVLoc.h"
#include "game/data/EntityFactory.h"
#include "game/player/CurrencyManager.h"
#include "game/views/sound/SoundManager.h"
#include "ui/currencies/CurrencyStorageAnimationController.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/hud/BaseGameUI.h"
#include "ui/hud/HudController.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/ui/WikiManager.h"

using namespace Game;
using namespace UI;

namespace App {
namespace {

void CollectReward(EntityType type, RectTransform& from) {
    const int gems = AppManager::wikiManager->GetOpenEntityRewardValue(type);
    if (gems < 1) return;
    const BaseGameUI* stage = BaseGameUI::Current();
    if (const auto* counter = stage ? stage->hud->GetStorageView(HudViewId::CurrencyGems) : nullptr)
        counter->Object().Get<CurrencyStorageAnimationController>()->ShowCollectAnimation(CurrencyType::Gem, from,
                                                                                          gems);
    AppManager::currency->CollectWikiReward(gems, type);
}

}  // namespace

DIALOG(WikiDialog, [] { return WikiDialogData{"Flowerbed_1"}; })

void WikiDialog::OnSetData() {
    const EntityFactory& catalogue = EntityFactory::Current();
    entityChain = catalogue.TryGetChain(data.entity);
    if (!entityChain) entityChain = &catalogue.chains.unchainedEntitiesChain;
    title->SetText(PVLoc::ChainName(entityChain->type.ToString()));

    const KnownEntitiesController& known = *AppManager::knownEntitiesController;
    const bool honest = !WikiCheatParams::unlockAll;
    for (const EntityDescription* description : entityChain->entities) {
        if (!known.IsInAlbum(*description)) continue;
        items.push_back({.entityType = description->entityType,
                         .unknown = honest && known.IsUnknown(*description),
                         .newlyDiscovered = honest && known.IsNewlyDiscovered(description->entityType)});
    }
    for (std::size_t i = 1; i < items.size(); ++i) items[i - 1].next = &items[i];
    AllowDescriptions();
}

// The two cards behind the last known one give a hint of what is to come.
void WikiDialog::AllowDescriptions() {
    std::size_t lastKnown = 0;
    for (std::size_t i = 0; i < items.size(); ++i)
        if (!items[i].unknown) lastKnown = i;
    for (std::size_t i = 0; i < items.size(); ++i) items[i].showDescription = i <= lastKnown + 2;
}

void WikiDialog::Prepare() {
    std::vector<WikiItemData*> cards;
    for (WikiItemData& item : items) cards.push_back(&item);
    itemsList->SetData(cards);
    const int startIndex = itemsList->FindItem([this](WikiItemData* item) { return item->entityType == data.entity; });
    itemsList->ScrollTo(std::max(startIndex, 0), false);

    OnClick(backButton, [this] { BackButtonAction(); });
    whileShown += itemsList->ItemClickedEvent.Subscribe([this](WikiEntityCardView& card) { OpenCard(card); });
    whileShown += AppManager::knownEntitiesController->UpdateEvent.Subscribe([this] { UpdateHomeBadge(); });
    UpdateHomeBadge();
}

void WikiDialog::UpdateHomeBadge() {
    buttonHomeNotification->SetAlert(AppManager::knownEntitiesController->HasNewEntities());
}

// The card stops being new in the frame in which it pays, so no restart lets it pay twice.
void WikiDialog::OpenCard(WikiEntityCardView& card) {
    WikiItemData& item = *card.Data();
    if (!std::exchange(item.newlyDiscovered, false)) return;
    item.unknown = false;
    SoundManager::playSfx(Sfx::sfx_wiki_revial);
    if (AppManager::knownEntitiesController->IsNewlyDiscovered(item.entityType)) {
        AppManager::wikiManager->EntityShown(item.entityType);
        CollectReward(item.entityType, *card.rewardIcon);
    }
    card.TurnOver();
    itemsList->UpdateNeighbours();
}

void WikiDialog::BackButtonAction() {
    AppManager::wikiManager->ShowMainWiki(entityChain->type);
    Hide();
}

}  // namespace App
