#include "ui/tooltips/GemQuestion.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/ScrollView.h"
#include "game/player/CurrencyManager.h"
#include "ui/features/PriceView.h"
#include "ui/tools/RectTools.h"

using namespace App;

namespace UI {

COMPONENT(GemQuestion)

void GemQuestion::Subscribe() {
    TooltipSwitcher::Subscribe();
    confirmButton->costs = true;  // so that no tap of a quick series pays
    whileEnabled += confirmButton->ClickEvent.Subscribe([this] {
        HideTooltip();
        BuyEvent.Raise();
    });
    if (auto* list = Object().GetInParents<ScrollView>())
        whileEnabled += list->DragBeginEvent.Subscribe([this] { HideTooltip(); });
}

// Who lacks the gems is told so at once.
void GemQuestion::ShowTooltip() {
    const Price price = Feature<PriceView>()->Price().value_or(Price::Zero());
    const bool takesGems = price.currency == CurrencyType::Gem && price.value > 0;
    if (!takesGems || !AppManager::currency->IsEnoughCurrency(price)) return BuyEvent.Raise();
    TooltipSwitcher::ShowTooltip();
    if (auto* list = Object().GetInParents<ScrollView>())
        list->ScrollTo(ScrollUtils::GetRevealingPosition(*list, Rectangle(), margin), 0.3f);
}

}  // namespace UI
