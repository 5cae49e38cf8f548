#include "wiki/ui/DragonBookCards.h"

#include "app/localization/PVLoc.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Tween.h"
#include "framework/localization/Loc.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/view/EntityViewAnimation.h"
#include "scenarios/GameScenarioController.h"
#include "ui/effects/IUiViewEffect.h"
#include "wiki/ui/CreatureEditDialog.h"
#include "wiki/ui/DragonCardsPanel.h"

using namespace Game;
using namespace UI;
using Orvalib::Loc;

namespace App {

COMPONENT(DragonBookEggView)
COMPONENT(DragonBookDragonView)

void DragonBookCardView::Init() {
    untilDestroyed += mergeButton->Btn().ClickEvent.Subscribe([this] { OnMergeClicked(); });
}

void DragonBookCardView::OnSetData(GameEntity& entity) {
    if (const auto* entry = panel->Chain().dragonsMap.Find(entity.Type())) {
        const auto place = std::ranges::find(entry->dragons, Ref(&entity)) - entry->dragons.begin();
        Object().name = fmt::format("{}.{}", entity.Type(), place);
    }
    // A name of its own is not copied on the way, so that scrolling allocates nothing however long it is.
    if (const std::string& name = entity.metaData->name; !name.empty()) title->SetText(name);
    else title->SetText(EntityMetaDataController::GetName(entity));
    entityView->SetEntity(entity.Type());
    UpdateMergeCount();
}

void DragonBookCardView::UpdateMergeCount() {
    const auto* entry = Data() ? panel->Chain().dragonsMap.Find(Data()->Type()) : nullptr;
    mergeCount = entry && entry->MergeAvailable() ? entry->bookMergeCount : 0;
    mergeConfirmRequired = entry && entry->mergeConfirmRequired;
    StopRoutine(confirmation);
    mergeButton->Object().SetActive(mergeCount > 0);
    if (mergeCount > 0) ShowConfirmation(false);
}

void DragonBookCardView::OnMergeClicked() {
    if (mergeConfirmRequired && !confirmation) confirmation = StartRoutine(AskForConfirmation());
    else panel->MergeClickedEvent.Raise({Data(), mergeCount});
}

Routine DragonBookCardView::AskForConfirmation() {
    constexpr double patience = 5;
    ShowConfirmation(true);
    co_await Seconds(patience);
    ShowConfirmation(false);
}

void DragonBookCardView::ShowConfirmation(bool shown) {
    if (const std::pair wanted(mergeCount, shown); std::exchange(onButton, wanted) == wanted) return;
    mergeButton->SetColor(shown ? UiColorCode::premium : UiColorCode::positive);
    mergeButton->SetLabel(shown ? Loc::Str("confirm_merge_button") : Loc::Str("main_dragon_book_merge_N", mergeCount));
}

// ---- Eggs ----

// A card from the pool may have been cut off while it appeared.
void DragonBookEggView::OnSetData(GameEntity& entity) {
    Object().localScale = Vector3(1);
    DragonBookCardView::OnSetData(entity);
}

Routine DragonBookEggView::Appear(float delay) {
    Object().localScale = Vector3(0);
    co_await Seconds(delay);
    Object().Get<ClipPlayer>()->Play("DragonBookCardCreation");
    entityView->PlayAnimation(EntityViewAnimationBorn());
}

// ---- Keepers ----

void DragonBookDragonView::Init() {
    DragonBookCardView::Init();
    untilDestroyed += editButton->ClickEvent.Subscribe([this] {
        if (Data()) AppManager::dialogManager->ShowDialog<CreatureEditDialog>({Data()}, Above);
    });
    for (const auto& [button, usage] : {std::pair(keeperInfo->staminaView->tooltipButton, LocUsage::Stamina),
                                        {keeperInfo->lifeForceView->tooltipButton, LocUsage::Power}})
        untilDestroyed += button->ClickEvent.Subscribe([this, button, usage] { panel->ShowTooltip(usage, *button); });

    GameManager& world = *GameManager::current;
    untilDestroyed += world.Get<EntityMetaDataController>()->NameUpdateEvent.Subscribe([this](GameEntity& renamed) {
        if (&renamed == Data()) title->SetText(EntityMetaDataController::GetName(renamed));
    });
    untilDestroyed +=
        world.gameScenarioController->GetFlag(WorldFlag::MergeButtonArrows).UpdateEvent().Subscribe([this](bool) {
            UpdateArrow();
        });
}

void DragonBookDragonView::OnSetData(GameEntity& entity) {
    Tween::KillAll(Object());
    Object().localScale = Vector3(1);
    if (std::exchange(shownLevel, entity.Level()) != entity.Level()) level->SetText(PVLoc::EntityLevel(entity.Level()));
    DragonBookCardView::OnSetData(entity);
}

void DragonBookDragonView::PopUp(float delay) {
    Object().localScale = Vector3(0);
    Tween::Scale(Object(), Vector3(1), 0.18f).SetEase(Ease::OutCubic).SetDelay(delay);
}

void DragonBookDragonView::UpdateMergeCount() {
    DragonBookCardView::UpdateMergeCount();
    keeperInfo->SetEntity(mergeCount == 0 ? Data() : nullptr);
    UpdateArrow();
}

void DragonBookDragonView::UpdateArrow() {
    const bool taught = GameManager::current->gameScenarioController->HasFlag(WorldFlag::MergeButtonArrows);
    IUiViewEffect& effect = EffectOf(mergeButton->Object());
    if (const bool shown = taught && mergeCount > 0; shown != effect.ArrowPointer()) effect.SetArrowPointer(shown);
}

}  // namespace App
