#include "economy/market/ui/NewShopItemDialog.h"

#include "economy/market/MarketManager.h"
#include "economy/purchases/PurchaseManager.h"

namespace App {

DIALOG(NewShopItemDialog, [] {
    NewShopItemDialogData sample;
    for (const char* id : {"cloud_0_gold", "piggybank_0_gold", "creaturehome_0_stone"})
        sample.newProducts.push_back(AppManager::purchaseManager->TryGetProduct(id));
    return sample;
})

// The cards take their places at once, so that the row does not shift as they pop up.
void NewShopItemDialog::Prepare() {
    for (const Ref<Button>& button : shopButtons) OnClick(button, [this] { OnShopButtonClick(); });
    for (std::size_t index = 0; index < itemCards.size(); ++index) {
        SceneObject& card = itemCards[index]->Object();
        card.SetActive(index < data.newProducts.size());
        if (!card.IsActive()) continue;
        itemCards[index]->SetData(data.newProducts[index]);
        card.localScale = Vector3(0);
        Tween::Scale(card, Vector3(1), 0.25f).SetEase(Ease::OutBack).SetDelay(index * delayBetweenCardShow);
    }
}

void NewShopItemDialog::OnShopButtonClick() {
    const ProductSet* eggs = AppManager::marketManager->TryGetProductSet(ProductSet::EGGS);
    const bool liesAmongEggs = eggs && std::ranges::any_of(data.newProducts, [eggs](const MarketProduct* product) {
                                   return std::ranges::count(eggs->products, product);
                               });
    // The shop comes first, or a dialog that waits would open between the two.
    if (liesAmongEggs) AppManager::marketManager->ShowMarket();
    else AppManager::marketManager->ShowMarket({.tab = MarketTabId::Main});
    Hide();
}

}  // namespace App
