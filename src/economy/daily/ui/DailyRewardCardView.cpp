#include "economy/daily/ui/DailyRewardCardView.h"

#include "app/AppManager.h"
#include "app/localization/TimeFormat.h"
#include "economy/daily/DailyRewardsManager.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "game/views/sound/SoundManager.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/features/RarityViews.h"

using Orvalib::Loc;

namespace App {
namespace {

using enum DailyRewardCardState;

Symbol TriggerOf(DailyRewardCardState state) {
    constexpr const char* triggers[] = {"ShowReceived", "ShowClaimPrevious", "ShowClaim", "ShowProgress"};
    return triggers[static_cast<int>(state)];
}

void ShowRewards(SceneObject& slots, const Game::Rewards& rewards) {
    std::vector<std::shared_ptr<IProduct>> products;
    for (const Reward& reward : rewards) products.push_back(std::make_shared<Reward>(reward));
    UI::FillList(slots, products);
}

}  // namespace

// ---- The card ----

COMPONENT(DailyRewardCardView)

void DailyRewardCardView::Show(const DailyRewardCard* card) {
    if (!isChanging && card && (!Data() || *card == *Data())) return Apply(*card);
    bufferedData = card ? std::optional(*card) : std::nullopt;
    if (!std::exchange(isChanging, true) && IsActiveInTree()) StartRoutine(HideAfterClaimEffect());
}

// While it was switched off its animators have forgotten their states, and a change has not gone on.
void DailyRewardCardView::Subscribe() {
    whileEnabled += buttonClaim->ClickEvent.Subscribe([this] { Claim(); });
    whileEnabled += buttonInfo->ClickEvent.Subscribe([this] { StartRoutine(Flip()); });
    currentViewState = ViewState::Title;
    ShowLabels();
    if (isChanging) StartRoutine(HideAfterClaimEffect());
}

Routine DailyRewardCardView::Flip(float delay) {
    if (delay > 0) co_await Seconds(delay);
    if (!isChanging) SetViewState(currentViewState == ViewState::Info ? ViewState::Title : ViewState::Info);
}

void DailyRewardCardView::OnSendToPool() {
    isChanging = false;
    currentViewState = ViewState::Title;
    UiCompositeView::OnSendToPool();
}

void DailyRewardCardView::Apply(const DailyRewardCard& card) {
    SetData(card);
    Object().name = fmt::format("day{}", card.day);
    buttonClaim->interactable = card.cardState == ClaimAvailable;
    if (currentViewState == ViewState::Info && card.cardState == ClaimAvailable) SetViewState(ViewState::Title);
    ShowLabels();
}

void DailyRewardCardView::SetViewState(ViewState state) {
    const ViewState before = std::exchange(currentViewState, state);
    if (before == state) return;
    if (before != ViewState::Hidden) Game::SoundManager::playSfx(Game::Sfx::ui_card_turn, true);  // one for all cards
    animator->ResetTriggers();
    if (state == ViewState::Hidden) return animator->SetTrigger("Hide");
    animator->SetTrigger(before == ViewState::Hidden ? "Show" : state == ViewState::Info ? "ShowInfo" : "ShowTitle");
    ShowLabels();
}

void DailyRewardCardView::ShowLabels() {
    if (!Data()) return;
    labels->ResetTriggers();
    labels->SetTrigger(currentViewState == ViewState::Info ? "HideAllLabels" : TriggerOf(Data()->cardState));
}

// The card counts as received first, so that the manager's news of the claim is no change to it.
void DailyRewardCardView::Claim() {
    if (isChanging) return;
    DailyRewardCard taken = *Data();
    taken.cardState = Received;
    Apply(taken);
    claimEffect->Play();
    Game::SoundManager::playSfx(Game::Sfx::ui_collected_reward);
    onClaim(taken.day);
}

Routine DailyRewardCardView::HideAfterClaimEffect() {
    while (claimEffect->IsPlaying()) co_await NextFrame();
    if (isChanging) SetViewState(ViewState::Hidden);
}

void DailyRewardCardView::BecomeHidden() {
    if (!IsActiveInTree() || !std::exchange(isChanging, false)) return;
    if (!bufferedData) return onObsolete(*Data());
    Apply(*bufferedData);
    SetViewState(ViewState::Title);
}

// ---- Its parts ----

BINDER(DailyRewardDayLabel, [](Label& label, const DailyRewardCard& card) {
    label.SetText(fmt::format("{} {}", Loc::Str("daily_day"), card.dayForLabel + 1));
})
BINDER(DailyRewardImageRarityView,
       [](UI::BaseRarityView& image, const DailyRewardCard& card) { image.SetRarity(card.cardRarity); })
BINDER(DailyRewardGuaranteedView,
       [](SceneObject& slots, const DailyRewardCard& card) { ShowRewards(slots, card.dailyRewardsList.guaranteed); })
BINDER(DailyRewardPossibleView,
       [](SceneObject& slots, const DailyRewardCard& card) { ShowRewards(slots, card.dailyRewardsList.possible); })
BINDER(DailyRewardCardShine, [](SceneObject& holder, const DailyRewardCard& card) {
    for (const auto& shine : holder.Children()) shine->SetActive(card.ShouldBeHighLighted());
})

// Only the card of the day that waits switches it on.
class DailyRewardTimerView : public UI::UiElementFeature {
public:
    Ref<Label> timer;
    Ref<Slider> progressBar;
    FIELDS(DailyRewardTimerView, timer, progressBar)

private:
    void Subscribe() override { StartRoutine(Tick()); }
    Routine Tick() {
        for (const DailyRewardsManager& gifts = *AppManager::dailyRewardsManager;; co_await Seconds(1)) {
            const std::int64_t left = std::max<std::int64_t>(gifts.TimeToOpening(), 0);
            timer->SetText(Loc::Str("daily_reward_card_opens_in", TimeFormat::DHMSOnlyTwo(left)));
            progressBar->SetNormalizedValue(std::clamp(1 - gifts.GetNextRewardOpenProgress(), 0.f, 1.f));
        }
    }
};
COMPONENT(DailyRewardTimerView)

}  // namespace App
