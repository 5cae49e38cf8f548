// The island's chests side by side, each with what it holds and its price.

#include "app/TimeSyncManager.h"
#include "app/localization/TimeFormat.h"
#include "economy/market/ui/ProductCardView.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/data/EntityFactory.h"
#include "sales/offers/LocationEventChestsSale.h"
#include "sales/ui/SaleDialog.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/features/PriceView.h"
#include "ui/tooltips/GemQuestion.h"

using namespace Game;

namespace App {
namespace {

constexpr std::string_view CURRENCY_CHAIN_ID = "Currency";

// All that the chest can hold: either its money, or the rest.
std::vector<const EntityDescription*> GetRewardsFromChestStorage(const MarketProduct& product, bool currency) {
    const EntityFactory& catalogue = EntityFactory::Current();
    const EntityDescription* chest = catalogue.GetEntityDescription(product.PreviewEntityType());
    if (!chest || chest->storages.IsEmpty() || !(*chest->storages.begin()).value.formula) return {};
    std::vector<const EntityDescription*> rewards;
    for (const EntityType type : (*chest->storages.begin()).value.formula->GetAllPossibleProducts())
        if (const EntityDescription* reward = catalogue.GetEntityDescription(type))
            if ((reward->chainType.ToString() == CURRENCY_CHAIN_ID) == currency) rewards.push_back(reward);
    return rewards;
}

}  // namespace

class LocationEventChestsSaleDialog : public BaseSaleDialog {
public:
    Ref<SceneObject> products;
    FIELDS(LocationEventChestsSaleDialog, Inherited<BaseSaleDialog>(*this), products)

    bool BundleDependent() const override { return true; }

private:
    void OnSetData() override {
        auto* sale = dynamic_cast<LocationEventChestsSale*>(data.sale.Get());
        if (!sale) throw std::logic_error("Something went wrong");
        for (const auto& card : UI::FillList(*products, sale->Products(), *sale))
            card->Object().name = card->Data()->Id();
    }
};
COMPONENT(LocationEventChestsSaleDialog)

COMPOSITE(EventChestsSaleProductView, MarketProduct, LocationEventChestsSale)
COMPOSITE(EventChestsSaleRewardView, EntityType)

BINDER(EventChestsSaleRewardPicture, [](UI::UiEntityView& view, const EntityType& type) { view.SetEntity(type); })

BINDER(EventChestsSaleRewardsView, [](SceneObject& list, const MarketProduct& chest) {
    EntityTypeList types;
    for (const EntityDescription* reward : GetRewardsFromChestStorage(chest, false))
        types.push_back(reward->entityType);
    UI::FillList(list, types);
})

BINDER(EventChestsSaleCurrencyRewardView, [](Label& label, const MarketProduct& chest) {
    int sum = 0;
    for (const EntityDescription* reward : GetRewardsFromChestStorage(chest, true)) sum += reward->currencySourceAmount;
    label.SetText(fmt::format("+{}", sum));
})

BINDER(EventChestsSaleChestView, [](MarketPurchaseEffect& effect, const MarketProduct& chest) {
    return AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe([&](const IProduct& bought) {
        if (bought.Id() == chest.Id()) effect.Play(chest.PreviewEntityType());
    });
})

// The buy button, or in its place the time until the chest is free again.
class EventChestsSaleFooterView : public UI::UiContextableViewWithData<MarketProduct, LocationEventChestsSale> {
public:
    Ref<UI::GemQuestion> buyButton;
    Ref<UI::PriceView> price;
    Ref<SceneObject> timer;
    Ref<Label> label;
    FIELDS(EventChestsSaleFooterView, buyButton, price, timer, label)

private:
    void Subscribe() override {
        whileEnabled += buyButton->BuyEvent.Subscribe([this] {
            if (context->IsAvailableToBuy(*Data())) AppManager::purchaseManager->BuyProduct(*Data());
        });
        whileEnabled += AppManager::purchaseManager->PurchaseFinishEvent.Subscribe([this] { Refresh(); });
        StartRoutine(Tick());
    }

    Routine Tick() {
        for (;; co_await Seconds(1)) Refresh();
    }

    void OnSetData(MarketProduct& chest) override {
        const bool isAvailable = context->IsAvailableToBuy(chest);
        price->SetPrice(chest.price);
        buyButton->Object().SetActive(isAvailable);
        timer->SetActive(!isAvailable);
        if (isAvailable) return;
        const std::int64_t left = context->State().nextFreeProductTime - AppManager::timeSyncManager->Provider().Time();
        label->SetText(Orvalib::Loc::Str("location_event_chests_sale_dialog_next", TimeFormat::DHMSOnlyTwo(left)));
    }
};
COMPONENT(EventChestsSaleFooterView)

}  // namespace App
