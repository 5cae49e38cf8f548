#include "economy/rewards/ui/RewardCardView.h"

#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "game/core/GameManager.h"
#include "game/views/sound/SoundManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/ScenarioFlags.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/elements/LocalFactory.h"

using Game::Sfx;
using Game::SoundManager;
using enum App::LevelRewardCardState;

namespace App {

COMPONENT(RewardCardView)
COMPONENT(RewardsItemsList)

// ---- A card ----

void RewardCardView::SetReward(SharedReward value) {
    reward = std::move(value);
    productView->SetData(reward);
    const bool isChest = TimeChestManager::IsTimeChest(reward->entity);
    noRoom->SetActive(isChest && !reward->ForFree());
    if (isChest) sky->sprite = chestSky;
    else if (reward->entity.ToString().starts_with("PurpleStar_")) sky->sprite = purpleStarSky;
    buy->SetColor(reward->ForFree() ? UI::UiColorCode::positive : UI::UiColorCode::navigate);
    buy->SetLocked(!reward->IsAvailable());
    buy->SetLabel(Orvalib::Loc::Str("choose_rewards_dialog_free"));
    buy->SetPrice(reward->ForFree() ? std::nullopt : std::optional(reward->GetPrice()));
}

void RewardCardView::SetState(LevelRewardCardState value) {
    state = value;
    animator->SetBool("Opened", state == Info);
    animator->SetBool("Selected", state == Chosen);
}

void RewardCardView::SetFixed() {
    fixed = true;
    animator->SetBool("Fixed", true);
}

// Its animator forgets its state while a dialog above has it switched off.
void RewardCardView::Subscribe() {
    SetState(state);
    if (fixed) SetFixed();
    if (state == Chosen) animator->Play(fixed ? "RewardCardFixed" : "RewardCardCheck", 1);
    const auto take = [this] { ClickedEvent.Raise(*this); };
    const auto explain = [this] {
        SoundManager::playSfx(Sfx::ui_card_turn);
        InfoClickedEvent.Raise(*this);
    };
    whileEnabled += buy->Btn().ClickEvent.Subscribe(take);
    whileEnabled += info->ClickEvent.Subscribe(explain);
    // Only its price buys.
    whileEnabled +=
        check->ClickEvent.Subscribe([=, this] { state == Chosen || reward->ForFree() ? take() : explain(); });
}

// ---- The list ----

bool RewardsItemsList::IsTutorial() {
    const Game::GameManager* world = Game::GameManager::current;
    return world && world->gameScenarioController->HasFlag(WorldFlag::RewardsDialogTutorial);
}

void RewardsItemsList::OnEnabled() {
    whileEnabled += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this](IProduct& bought) {
        if (RewardCardView* card = FindCard(bought)) Select(*card);
    });
}

void RewardsItemsList::SetList(const SharedRewards& rewards) {
    UI::LocalFactory<RewardCardView> factory(Object());
    for (const SharedReward& reward : rewards) {
        RewardCardView& card = factory.Create();
        card.Object().name = fmt::format("card{}", rewardItemViews.size());
        card.SetReward(reward);
        untilDestroyed += card.ClickedEvent.Subscribe([this](RewardCardView& clicked) { OnItemClick(clicked); });
        untilDestroyed += card.InfoClickedEvent.Subscribe([this](RewardCardView& clicked) { OnInfoClick(clicked); });
        rewardItemViews.push_back(&card);
    }
    UpdateArrowPointers();
}

void RewardsItemsList::Preselect(const Reward& reward, bool fixed) {
    RewardCardView* card = FindCard(reward);
    if (!card || !reward.IsAvailable()) return;
    if (fixed) card->SetFixed();
    TryTake(*card);
}

SharedRewards RewardsItemsList::SelectedRewards() const {
    SharedRewards rewards;
    for (const Ref<RewardCardView>& card : selectedCards) rewards.push_back(card->GetReward());
    return rewards;
}

RewardCardView* RewardsItemsList::FirstNotTaken() const {
    const auto card = std::ranges::find_if(rewardItemViews, [](const auto& each) { return each->State() != Chosen; });
    return card == rewardItemViews.end() ? nullptr : card->Get();
}

RewardCardView* RewardsItemsList::FindCard(const IProduct& product) const {
    for (const Ref<RewardCardView>& card : rewardItemViews)
        if (card->GetReward()->Id() == product.Id()) return card.Get();
    return nullptr;
}

void RewardsItemsList::OnItemClick(RewardCardView& card) {
    if (card.IsFixed()) return;
    if (card.State() == Chosen) GiveBack(card);
    else TryTake(card);
}

void RewardsItemsList::OnInfoClick(RewardCardView& card) {
    const LevelRewardCardState other = card.State() == Info ? Available : Info;
    if (card.IsTransitionLegit(other)) card.SetState(other);
}

// The card changes only when the purchase has succeeded.
void RewardsItemsList::TryTake(RewardCardView& card) {
    if (card.GetReward()->IsAvailable() && card.IsTransitionLegit(Chosen))
        AppManager::purchaseManager->BuyProduct(card.GetReward());
}

void RewardsItemsList::Select(RewardCardView& card) {
    if (!card.IsTransitionLegit(Chosen)) return;
    SoundManager::playSfx(Sfx::ui_window_open);
    card.SetState(Chosen);
    selectedCards.push_back(&card);
    UpdateArrowPointers();
    SelectionChangeEvent.Raise();
}

void RewardsItemsList::GiveBack(RewardCardView& card) {
    SoundManager::playSfx(Sfx::ui_window_close);
    card.SetState(Available);
    std::erase(selectedCards, Ref(&card));
    UpdateArrowPointers();
    AppManager::purchaseManager->RefundProduct(*card.GetReward());
    SelectionChangeEvent.Raise();
}

void RewardsItemsList::UpdateArrowPointers() {
    if (!IsTutorial()) return;
    for (const Ref<RewardCardView>& card : rewardItemViews)
        UI::EffectOf(card->buy->Object()).SetArrowPointer(card.Get() == FirstNotTaken());
}

}  // namespace App
