#include "economy/rewards/ui/ChooseRewardsDialog.h"

#include "economy/chests/TimeChestManager.h"
#include "economy/chests/TimeChestProducts.h"
#include "game/data/AnimationsConfig.h"
#include "scenarios/GameScenarioManager.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/tools/RectTools.h"

namespace App {
namespace {

constexpr float cardGap = 0.12f, cardSeconds = 0.3f, cardRise = 90;
constexpr int mostCardGaps = 5;

ChooseRewardsDialogData Sample() {
    while (const SharedDeposit held = AppManager::timeChests->TryGetDeposit(0))
        AppManager::timeChests->RemoveDeposit(held);
    const auto [all, possible, chest, races, full] =
        AppManager::rewards->GameLevel.Get(*AppManager::instance->GetLevel(6));
    const auto star = std::make_shared<Reward>("PurpleStar_0", "star");
    const auto withoutRoom =
        std::make_shared<TimeChestInstantReward>(AppManager::timeChests->CreateDeposit(1, 1, false), "full");
    ChooseRewardsDialogData sample{{chest, star, withoutRoom}, {{chest, true}, {star, true}}};
    std::ranges::copy(possible | std::views::drop(1), std::back_inserter(sample.rewards));
    return sample;
}

}  // namespace

DIALOG(ChooseRewardsDialog, Sample)

void ChooseRewardsDialog::Prepare() {
    chestsInDepositCount = AppManager::timeChests->DepositsCount();
    rewardsList->SetList(data.rewards);
    for (const auto& [reward, fixed] : data.preselectedRewards) rewardsList->Preselect(*reward, fixed);
    scrollRect->SetNormalizedPosition({0, 1});

    const bool hasChest = !data.rewards.empty() && TimeChestManager::IsTimeChest(data.rewards.front()->entity);
    timeChestsButton->SetActive(hasChest && AppManager::scenarios->IsStaticScenarioComplete("TimeChestTutorial"));
    submit->Object().SetActive(false);
    submit->costs = true;  // the cards that are left
}

// The cards rise one after the other.
Routine ChooseRewardsDialog::ShowCoroutine() {
    const Tween rising = Tween::Sequence(*this);
    int place = 0;
    for (const Ref<RewardCardView>& card : rewardsList->Cards()) {
        const float start = cardGap * std::min(place++, mostCardGaps);
        RectTransform& rectangle = card->Rectangle();
        CanvasGroup& group = *Ref(card->Object().Get<CanvasGroup>());
        rectangle.nudge.y = -cardRise;
        group.alpha = 0;
        rising.Insert(start, Tween::Field(rectangle, rectangle.nudge.y, 0, cardSeconds).SetEase(Ease::OutBack));
        rising.Insert(start, Tween::Field(group, group.alpha, 1, cardSeconds / 2));
    }
    co_await rising;
}

void ChooseRewardsDialog::OnShown() {
    OnClick(submit, [this] { Finish(rewardsList->SelectedRewards()); });
    whileShown += rewardsList->SelectionChangeEvent.Subscribe([this] { UpdateSubmit(); });
    UpdateSubmit();
    if (!timeChestsButton->IsActive()) return;
    whileShown += AppManager::timeChests->DepositsCompositionChangeEvent.Subscribe([this] { FillFreePlace(); });
    whileShown += rewardsList->SelectionChangeEvent.Subscribe([this] { FillFreePlace(); });
    if (chestsInDepositCount < AppManager::timeChests->MaxDeposits()) StartRoutine(FlyChest());
}

void ChooseRewardsDialog::UpdateSubmit() {
    RewardCardView* next = RewardsItemsList::IsTutorial() ? rewardsList->FirstNotTaken() : nullptr;
    submit->Object().SetActive(!next);
    if (next) scrollRect->ScrollTo(UI::ScrollUtils::GetCenteredPosition(*scrollRect, next->Rectangle()), cardSeconds);
}

// While the rewards are offered, the player may open a chest, or give back the level's after buying it. As soon as a
// place is free, the level's chest takes it and costs nothing.
void ChooseRewardsDialog::FillFreePlace() {
    RewardCardView& card = *rewardsList->Cards().front();
    const auto* chest = dynamic_cast<const TimeChestInstantReward*>(card.GetReward().get());
    if (!chest || card.State() == LevelRewardCardState::Chosen || !AppManager::timeChests->NewDepositsAvailable())
        return;
    card.SetState(LevelRewardCardState::Available);
    card.SetReward(std::make_shared<TimeChestReward>(chest->deposit, TimeChestRewardsProvider::REWARD_PREFIX));
    rewardsList->Preselect(*card.GetReward(), true);
    StartRoutine(FlyChest());
}

Routine ChooseRewardsDialog::FlyChest() {
    const Game::FlyChestAnimation& config = Game::AnimationsConfig::Current().flyChestAnimation;
    co_await Seconds(config.animationDelay);
    const RewardCardView& card = *rewardsList->Cards().front();
    SceneObject& chest = flyAnimation->Object();
    RectTransform& way = flyAnimation->Rectangle();
    chest.SetActive(true);
    flyAnimation->SetEntity(card.GetReward()->entity);
    way.nudge = way.LocalPoint(card.flyView->ScreenPoint());

    co_await Tween::Sequence(*this)
        .Insert(0, Tween::Field(way, way.nudge.x, 0, config.animationDuration).SetEase(config.moveXCurve))
        .Insert(0, Tween::Field(way, way.nudge.y, 0, config.animationDuration).SetEase(config.moveYCurve))
        .Insert(0, Tween::Scale(chest, Vector3(config.scaleVector, 1), config.animationDuration));
    UI::EffectOf(*timeChestsButton).PlaySplash();
    co_await Tween::Scale(chest, Vector3(0), config.scaleToZeroDuration);
    chest.SetActive(false);
}

}  // namespace App
