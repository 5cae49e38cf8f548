// The rosettes of the running sales on the HUD.

#include "sales/GameSalesController.h"
#include "sales/SalesManager.h"
#include "sales/ui/SaleDialog.h"
#include "ui/dialogs/DelayedDialogManager.h"
#include "ui/elements/Binder.h"
#include "ui/features/NotificationView.h"
#include "ui/hud/BaseHudView.h"

namespace App {

class SaleWidgetView : public SaleCompositeView {
public:
    std::string saleId;
    FIELDS(SaleWidgetView, saleId)
};

// Its template holds one widget for each sale that may have one. Those of the active sales of this stage show.
class SaleWidgetsHudView : public UI::BaseHudView {
public:
    UI::HudViewId Id() const override { return UI::HudViewId::SaleWidgets; }

private:
    void Subscribe() override {
        Game::GameSalesController& stage = *Game::GameManager::current->Get<Game::GameSalesController>();
        for (Event<Sale&>* change : {&stage.SaleActiveChangeEvent, &stage.SalePlayingChangeEvent})
            whileEnabled += change->Subscribe([this](Sale& sale) { UpdateSaleWidget(sale); });
        for (const Ref<Sale>& sale : stage.Sales()) UpdateSaleWidget(*sale);
    }

    void UpdateSaleWidget(Sale& sale) const {
        for (const auto& child : Object().Children()) {
            SaleWidgetView* widget = child->Get<SaleWidgetView>();
            if (!widget || widget->saleId != sale.Id()) continue;
            child->SetActive(sale.IsActive() && sale.IsPlaying());
            if (child->IsActive()) widget->SetData(SaleViewData::Of(sale));
        }
    }
};

BINDER(SaleWidgetButtonView, [](Button& button, const SaleViewData& data) {
    return button.ClickEvent.Subscribe([id = data.sale->Id()] { AppManager::sales->ShowDialogIfActive(id); });
})

// A badge while the sale's free product is ready. When it becomes ready before the player's eyes, the dialog opens as
// soon as it disturbs nothing.
class SaleFreeNotificationView : public UI::UiViewWithData<SaleViewData> {
public:
    Ref<UI::NotificationView> notification;
    FIELDS(SaleFreeNotificationView, notification)

private:
    void Subscribe() override { StartRoutine(Watch()); }

    Routine Watch() {
        while (!Data()) co_await NextFrame();  // a widget gets its sale after it is switched on
        const Ref<Sale> sale = Data()->sale;
        for (bool wasReady = sale->IsFreeProductAvailable();; co_await Seconds(1)) {
            const bool isReady = sale->IsFreeProductAvailable();
            notification->SetAlert(isReady);
            if (isReady && !wasReady && !sale->dialog && !AppManager::delayedDialogs->IsQuiet()) continue;
            if (!std::exchange(wasReady, isReady) && isReady) AppManager::sales->ShowDialogIfActive(sale->Id());
        }
    }
};

COMPONENT(SaleWidgetView)
COMPONENT(SaleWidgetsHudView)
COMPONENT(SaleFreeNotificationView)

}  // namespace App
