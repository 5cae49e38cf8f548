#include "levels/ui/TimeLevelDialogs.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/assets/ResourcesProvider.h"
#include "app/localization/PVLoc.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/localization/Loc.h"
#include "game/data/EntityFactory.h"
#include "game/data/EntityFilter.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/stage/LevelsLocalizationData.h"
#include "game/views/sound/SoundManager.h"
#include "levels/GameTimeLevelController.h"
#include "ui/tooltips/GemQuestion.h"

using namespace App;
using Orvalib::Loc;

namespace Game {
namespace {

const GameLevelConfig& SampleLevel() { return *ResourcesProvider::LevelFactory->TryGetLevel("time_level_2"); }

void ReportClick(std::string_view item) { PVAnalyticsEvent(AEvent::buttonClick, {{"item", item}}).Send(); }

}  // namespace

DIALOG(TimeLevelGoalDialog,
       [] { return TimeLevelGoalDialogData{&SampleLevel().World()->mainQuest.quests.back(), "2m 30s"}; })
DIALOG(TimeLevelsGoalTimerDialog)
DIALOG(TimeIsUpDialog)
DIALOG(TimeLevelBuyTimeDialog)
DIALOG(TimeLevelRewardDialog, [] {
    return TimeLevelRewardDialogData{AppManager::rewards->GameLevel.Get(SampleLevel()).stageRewards.back(), "1m 42s"};
})

void TimeLevelGoalDialog::OnSetData() {
    levelTimeText->SetText(data.levelTimeText);
    if (!data.questData) return;
    const GameQuestData& quest = *data.questData;
    goalView->SetEntity(EntityFilter::GetPreview(quest.filter));
    goalQuantityText->SetText(fmt::format("x{}", quest.count));
    const auto action = LevelsLocalizationData::TryGetLevelActionText(quest.action);
    levelActionText->SetText(action ? Loc::Str(std::string(*action)) : "");
}

void TimeLevelGoalDialog::Prepare() {
    OnClick(okButton, [this] { Finish(true); });
}

// The clip's events are the numbers to show, and "go".
Routine TimeLevelsGoalTimerDialog::ShowCoroutine() {
    const Subscription counting = animator->ClipEvent.Subscribe([this](Symbol shown) {
        if (shown == Symbol("go")) return SoundManager::playSfx(Sfx::ui_button_play);
        number->SetText(shown.Text());
        SoundManager::playSfx(Sfx::sfx_select);
    });
    co_await animator->WaitForAnimationEnd();
    animator->SetTrigger("StartCountDown");
    co_await animator->WaitForAnimationEnd();
}

Routine TimeIsUpDialog::ShowCoroutine() {
    co_await animator->WaitForAnimationEnd();
    co_await Seconds(HARDCODED_IDLE_TIME);
}

void TimeLevelBuyTimeDialog::Prepare() {
    const auto timeProduct = std::make_shared<IncreaseTimeProduct>(data.config);
    buyTimeButton->SetPrice(timeProduct->GetPrice());
    whileShown += buyTimeButton->Object().Get<UI::GemQuestion>()->BuyEvent.Subscribe([timeProduct] {
        ReportClick("Button buy time pressed");
        AppManager::purchaseManager->BuyProduct(timeProduct);
    });
    whileShown += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this, timeProduct](IProduct& bought) {
        if (&bought == timeProduct.get()) Finish(true);
    });
}

void TimeLevelRewardDialog::OnSetData() {
    const EntityType entity = data.reward->entity;
    rewardView->SetEntity(entity);
    keeperType->SetText(PVLoc::EntityName(entity.ToString()));
    keeperLevelText->SetText(RewardLevelText(entity));
    timerLimitText->SetText(data.timerLimitText);
    doubleRewardButton->SetPrice(data.reward->GetPrice());
}

void TimeLevelRewardDialog::Prepare() {
    OnClick(continueButton, [this] {
        ReportClick("Button continue pressed");
        Buy(1, Price::Zero());
    });
    whileShown += doubleRewardButton->Object().Get<UI::GemQuestion>()->BuyEvent.Subscribe([this] {
        ReportClick("Button double reward pressed");
        Buy(2, data.reward->GetPrice());
    });
    whileShown += AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([this](IProduct& bought) {
        if (bought.Id() == data.reward->Id()) Finish(true);
    });
}

// Each try buys a copy, so a double that was not paid leaves no trace.
void TimeLevelRewardDialog::Buy(int times, Price price) {
    const auto reward = std::make_shared<Reward>(*data.reward);
    reward->amount *= times;
    reward->SetPrice(std::move(price));
    AppManager::purchaseManager->BuyProduct(reward);
}

std::string RewardLevelText(EntityType reward) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(reward);
    return Loc::Str(LevelsLocalizationData::LOC_REWARD_VIEW_ITEM_LEVEL_KEY, description ? description->level : 0);
}

}  // namespace Game
