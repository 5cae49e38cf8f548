#pragma once

#include "sales/Sale.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/ButtonUiView.h"

namespace App {

// What a sale offers at this moment, as its dialog and its widget show it.
struct SaleViewData {
    static SaleViewData Of(Sale& sale);

    Ref<Sale> sale;
    SaleProducts products;
    UnixMoment endTime;
    Game::EntityType targetEntityType;
};

// The root of a dialog or a widget. It hands the sale to the views of SaleViews.cpp, and product 0, 1 and so on to the
// SaleProductCompositeViews on it and below. When the sale gets new products, it shows those.
class SaleCompositeView : public UI::UiCompositeView<SaleViewData> {
protected:
    void OnSetData(SaleViewData& shown) override;

private:
    Subscription regenerations;
};

// The dialog of every sale; the sale's form names the template. It closes when the sale ends.
class BaseSaleDialog : public UI::Dialog<SaleViewData> {
public:
    std::vector<Ref<UI::ButtonUiView>> buyButtons;  // by the index of their product
    FIELDS(BaseSaleDialog, Inherited<BaseDialog>(*this), buyButtons)

protected:
    void Prepare() override;
    void OnHiding() override { data.sale->dialog = {}; }
};

}  // namespace App
