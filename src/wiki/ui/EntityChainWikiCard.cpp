#include "wiki/ui/EntityChainWikiCard.h"

#include "app/AppManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "game/data/EntityDescription.h"
#include "wiki/KnownEntitiesController.h"
#include "wiki/ui/WikiManager.h"

using namespace Game;

namespace App {

COMPONENT(EntityChainWikiCard)

void EntityChainWikiCard::OnSetData(GameEntityChain& chain) {
    int length = 0, known = 0;
    for (const EntityDescription* type : chain.entities) {
        // The sizes of a gift have no cards of their own.
        if (!AppManager::knownEntitiesController->IsInAlbum(*type) && !WikiCheatParams::showAll) continue;
        ++length;
        known += WikiCheatParams::unlockAll || !AppManager::knownEntitiesController->IsUnknown(*type);
    }
    isChainUnknown = known == 0;

    Object().name = chain.type.ToString();
    title->SetText(Orvalib::Loc::Optional(chain.title));
    progress->SetText(fmt::format("{}/{}", known, length));
    gauge->SetValue(static_cast<float>(known) / static_cast<float>(length));
    gauge->Object().SetActive(!isChainUnknown);
    preview->SetEntity(isChainUnknown ? EntityType() : chain.TitleEntity());
    inProgressState->SetActive(!isChainUnknown && known < length);
    completeState->SetActive(known >= length);
    lockedState->Get<ClipPlayer>()->playAutomatically =
        AppManager::knownEntitiesController->ChainHasNewEntities(chain.type);
    lockedState->SetActive(isChainUnknown);
    UpdateBadge();
}

void EntityChainWikiCard::Subscribe() {
    whileEnabled += button->ClickEvent.Subscribe([this] { OnClick(); });
    whileEnabled += AppManager::knownEntitiesController->ChainUpdateEvent.Subscribe([this](EntityChainId chain) {
        if (Data() && Data()->type == chain) UpdateBadge();
    });
}

void EntityChainWikiCard::UpdateBadge() {
    newDiscovered->SetCount(AppManager::knownEntitiesController->ChainNewEntities(Data()->type));
}

void EntityChainWikiCard::OnClick() const {
    if (isChainUnknown) return;
    const EntityType firstNew = AppManager::knownEntitiesController->GetNewEntity(Data()->type);
    AppManager::wikiManager->ShowEntity(firstNew ? firstNew : Data()->GetFirstEntity());
}

}  // namespace App
