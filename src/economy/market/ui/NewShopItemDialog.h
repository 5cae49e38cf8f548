#pragma once

#include "economy/purchases/MarketProduct.h"
#include "ui/dialogs/Dialog.h"

namespace App {

struct NewShopItemDialogData {
    MarketProducts newProducts;
};

// Presents the products that a quest has unlocked, as many as it has cards for, and leads into the market.
class NewShopItemDialog : public UI::Dialog<NewShopItemDialogData> {
public:
    std::vector<Ref<UI::UiCompositeView<MarketProduct>>> itemCards;
    std::vector<Ref<Button>> shopButtons;
    float delayBetweenCardShow = 0.3f;

    FIELDS(NewShopItemDialog, Inherited<BaseDialog>(*this), itemCards, shopButtons, delayBetweenCardShow)

private:
    void Prepare() override;
    void OnShopButtonClick();
};

}  // namespace App
