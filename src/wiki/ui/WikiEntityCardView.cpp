#include "wiki/ui/WikiEntityCardView.h"

#include "app/AppManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "wiki/ui/WikiManager.h"

namespace App {

using enum WikiEntityCardState;

COMPONENT(WikiEntityCardView)
COMPONENT(WikiItemsList)

WikiEntityCardState WikiItemData::State() const {
    if (newlyDiscovered) return Unlocked;
    return unknown ? Locked : Opened;
}

void WikiEntityCardView::OnSetData(WikiItemData& item) {
    Object().name = item.entityType.ToString();
    ShowSide(item);
    UpdateArrow();
}

void WikiEntityCardView::ShowSide(const WikiItemData& item) {
    for (const auto& [state, side] : {std::pair(Locked, locked), {Unlocked, unlocked}, {Opened, opened}}) {
        side->Object().SetActive(state == item.State());
        if (state != item.State()) continue;
        side->SetDescriptionAllowed(item.showDescription);
        side->SetEntity(item.entityType);
        if (side->level) side->level->Object().Parent()->SetActive(!side->level->Text().empty());
    }
    if (item.State() != Unlocked) return;
    const int gems = AppManager::wikiManager->GetOpenEntityRewardValue(item.entityType);
    reward->SetActive(gems > 0);
    rewardLabel->SetText(fmt::format("+{}", gems));
}

void WikiEntityCardView::UpdateArrow() {
    const WikiItemData* next = Data()->next;
    nextArrowUnlocked->SetActive(next && next->State() == Opened);
    nextArrowLocked->SetActive(next && next->State() != Opened);
}

void WikiEntityCardView::SetSwaying(bool sways) {
    ClipPlayer& sway = *unlocked->Object().Get<ClipPlayer>();
    if (sways == sway.IsPlaying()) return;
    if (sways) sway.Play();
    else sway.Stop();
    unlocked->Object().localRotation = 0;
}

Routine WikiEntityCardView::Turn() {
    co_await Tween::Scale(*sides, {0, 1.06f, 1}, 0.14f).SetEase(Ease::InQuad);
    ShowSide(*Data());
    sparkles->SetActive(true);
    Tween::Scale(*sides, Vector3(1), 0.22f).SetEase(Ease::OutBack);
}

void WikiEntityCardView::OnSendToPool() {
    StopRoutine(turning);
    Tween::KillAll(*sides);
    sides->localScale = Vector3(1);
    sparkles->SetActive(false);
}

void WikiItemsList::InternalOnRendererCreate(WikiEntityCardView& card) {
    if (clicks.Contains(&card)) return;
    clicks[&card] = card.button->ClickEvent.Subscribe([this, &card] { ItemClickedEvent.Raise(card); });
}

void WikiItemsList::UpdateNeighbours() {
    bool oneSways = false;
    for (WikiEntityCardView* card : Renderers()) {
        card->UpdateArrow();
        const bool sways = !oneSways && card->Data()->State() == Unlocked;
        card->SetSwaying(sways);
        oneSways |= sways;
    }
}

}  // namespace App
