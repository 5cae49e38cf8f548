#include "game/merge/twins/ui/DoubleMergeDialog.h"

#include "app/localization/TimeFormat.h"
#include "framework/utils/TimeTools.h"
#include "ui/tooltips/GemQuestion.h"

using namespace App;
using namespace Orvalib;

namespace UI {
namespace {

DoubleMergeDialogData Sample(Game::EntityType type, int gems, int secondsLeft) {
    const UnixMoment end = TimeTools::Now() + secondsLeft * TimeTools::SECOND;
    return {std::make_shared<DoubleMergeProduct>(type, "", Price(CurrencyType::Gem, gems)), type,
            end - 180 * TimeTools::SECOND, end};
}

}  // namespace

DIALOG(DoubleMergeDialog, [] { return Sample("Flowerbed_4", 6, 120); })
DIALOG_SAMPLE(DoubleMergeDialog, freeAndLate, [] { return Sample("Keeper_1_2", 0, 0); })

void DoubleMergeDialog::OnSetData() {
    const Price& price = data.product->GetPrice();
    contentView->SetEntity(data.contentEntityType);
    buttonBuy->SetPrice(price);
    buttonBuy->SetColor(price.IsZero() ? UiColorCode::positive : UiColorCode::premium);
}

void DoubleMergeDialog::Prepare() {
    whileShown += buttonBuy->Object().Get<GemQuestion>()->BuyEvent.Subscribe([this] { BuyEvent.Raise(data.product); });
    StartRoutine(CountDown());
}

HudViewId DoubleMergeDialog::HudRequired() const {
    const Price& price = data.product->GetPrice();
    return price.IsZero() ? HudViewId::None : HudIdFromCurrency(price.currency);
}

Routine DoubleMergeDialog::CountDown() {
    timeIsOverBlock->SetActive(false);
    const std::int64_t lifetime = data.destroyTime - data.creationTime;
    while (TimeTools::Now() < data.destroyTime) {
        const std::int64_t left = data.destroyTime - TimeTools::Now();
        progressBar->SetProgress(lifetime > 0 ? static_cast<float>(left) / static_cast<float>(lifetime) : 0);
        progressBar->label->SetText(TimeFormat::Timer(left));
        co_await NextFrame();
    }
    progressBar->Object().SetActive(false);
    timeIsOverBlock->SetActive(true);
}

}  // namespace UI
