#pragma once

#include "game/core/GameEntity.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/CustomButtonUiView.h"
#include "ui/features/UiEntityView.h"

namespace UI {

struct PayLockDialogData {
    Ref<Game::GameEntity> item;  // it has a closed PayLock
};

// Sells the opening of a thing that has a price on it. It stays until the lock is open or the player declines.
class PayLockDialog : public Dialog<PayLockDialogData> {
public:
    Ref<UiEntityInfoView> infoView;
    Ref<Label> text;
    Ref<CustomButtonUiView> purchaseButton;
    FIELDS(PayLockDialog, Inherited<BaseDialog>(*this), infoView, text, purchaseButton)

    Orvalib::AnalyticsValue AnalyticsDescription() const override;
    HudViewId HudRequired() const override { return HudViewId::CurrencyGems | HudIdFromCurrency(currency); }

private:
    void OnSetData() override;
    void Prepare() override;

    std::string currency;
};

}  // namespace UI
