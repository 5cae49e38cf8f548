#include "sales/ui/SaleDialog.h"

#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "events/EventsManager.h"
#include "events/LiveEvent.h"
#include "events/location/LocationEventManager.h"
#include "game/core/BaseGameController.h"
#include "sales/SaleForms.h"
#include "sales/SalesManager.h"
#include "ui/dialogs/DelayedDialogManager.h"

namespace App {

COMPONENT(SaleCompositeView)
COMPONENT(BaseSaleDialog)

// An island's sale cannot be reached after the event, so it shows whichever ends first.
SaleViewData SaleViewData::Of(Sale& sale) {
    std::int64_t left = sale.TimeLeft();
    const LiveEvent* event = AppManager::locationEventManager->CurrentEvent();
    if (event && event->IsIn(EventStateId::Active)) left = std::min(left, event->Countdown());
    return {&sale, sale.GetProducts(), Orvalib::TimeTools::Now() + left, sale.State().targetEntityType};
}

void SaleCompositeView::OnSetData(SaleViewData& shown) {
    UiCompositeView::OnSetData(shown);
    const auto views = Object().GetInTree<UiCompositeView<SaleProduct>>(SceneObject::Inactive::Include);
    for (std::size_t i = 0; i < std::min(views.size(), shown.products.size()); ++i)
        views[i]->SetData(shown.products[i]);
    regenerations =
        shown.sale->ProductsRegeneratedEvent.Subscribe([this, sale = shown.sale] { SetData(SaleViewData::Of(*sale)); });
}

void BaseSaleDialog::Prepare() {
    data.sale->dialog = this;
    whileShown += data.sale->DeactivateEvent.Subscribe([this](auto&, auto) { Hide(); });
    for (int index = 0; index < std::ssize(buyButtons); ++index) {
        buyButtons[index]->customAnalyticsName = data.sale->Id();
        OnClick(buyButtons[index], [this, index] { AppManager::sales->BuySale(data.sale->Id(), index); });
    }
}

namespace {

// Opens the dialogs that the sales ask for. That of an island's sale comes from the event's own package.
class SaleDialogsController : public Game::BaseGameController {
public:
    void Prepare() override {
        untilDisposed += AppManager::sales->IsDialogOpenEvent.Subscribe(
            [] { return !AppManager::delayedDialogs->IsQuietForOffers() || IsEventAboutToBegin(); });
        untilDisposed += AppManager::sales->ShowDialogEvent.Subscribe(&Show);
    }

private:
    // The player watches its clock run out, and its own dialog follows.
    static bool IsEventAboutToBegin() {
        return std::ranges::any_of(AppManager::events->GetEventInfos(), [](const auto& event) {
            return event->IsIn(EventStateId::Announcement) && event->Countdown() < Orvalib::TimeTools::MINUTE;
        });
    }

    static void Show(Sale& sale) {
        const bool isOfIsland = sale.form.stages == Game::GameLevelType::EventLocation;
        const LiveEvent* event = AppManager::locationEventManager->CurrentEvent();
        if (isOfIsland && !event) return;
        AppManager::dialogManager->ShowDialog<BaseSaleDialog>(
            SaleViewData::Of(sale), UI::Above, {std::string(sale.form.dialog), isOfIsland ? event->GetId() : ""});
    }
};
WORLD_CONTROLLER(SaleDialogsController)

// ---- Samples ----

SaleProduct Listed(const char* actual, const char* original) {
    const MarketProduct& product = *AppManager::purchaseManager->TryGetProduct(actual);
    return {actual, original, product.entities, product.discount};
}

SaleProducts Bundle(std::string_view saleId, const std::string& prefix) {
    return {{prefix + "_3", prefix + "_4", AppManager::sales->tables.bundleContents.GetEntities(saleId, 4), 25}};
}

SaleProducts DewBundle() {
    SaleProduct product{"bundle_healorb_1", "bundle_healorb_2", {}, 50};
    product.entities.AddRange({"HealItem_5", "HealItem_4", "HealPlant_5", "LifeSpring_3"});
    return {product};
}

struct Sample : UI::DialogSample {
    Sample(const char* name, std::string_view saleId, SaleProducts (*products)(), const char* eventId = "")
        : DialogSample(name, [=]() -> UI::BaseDialog& {
              const UnixMoment end = Orvalib::TimeTools::Now() + 23 * Orvalib::TimeTools::HOUR;
              return AppManager::dialogManager->ShowDialog<BaseSaleDialog>(
                  {AppManager::sales->GetSale(saleId), products(), end, "Keeper_6_1"}, UI::Above, {name, eventId});
          }) {}
};

using namespace SaleId;

const Sample samples[] = {
    {"StarterPackSaleDialog", StarterPack, [] { return SaleProducts{Listed("starter_pack_2", "starter_pack_7")}; }},
    {"StarterPackSaleDialog2", StarterPack,
     [] {
         return SaleProducts{Listed("starter_pack_6", "starter_pack_7"),
                             Listed("starter_pack_cheap_3", "starter_pack_cheap_5")};
     }},
    {"PremiumTerritory1SaleDialog", PremiumTerritory_1,
     [] { return SaleProducts{Listed("premium_territory_1_6", "premium_territory_1_10")}; }},
    {"PremiumTerritory2SaleDialog", PremiumTerritory_2,
     [] { return SaleProducts{Listed("premium_territory_2_5", "starter_pack_7")}; }},
    {"BundleCoinsSaleDialog", BundleCoins, [] { return Bundle(BundleCoins, "bundle_coins"); }},
    {"BundleStoneSaleDialog", BundleStone, [] { return Bundle(BundleStone, "bundle_stone"); }},
    {"BundleKeepersSaleDialog", BundleKeepers, [] { return Bundle(BundleKeepers, "bundle_keepers"); }},
    {"BundleOrbSaleDialog", BundleHealOrb, DewBundle},
    {"UniqueKeeperSaleDialog", UniqueKeeper,
     [] { return SaleProducts{Listed("unique_keeper_sale_7", "unique_keeper_sale_7_full")}; }},
    {"CreatureUpgradeSaleDialog", CreatureUpgrade,
     [] { return SaleProducts{Listed("creature_upgrade_premium_1", "")}; }},
    {"LocationEventChestsSaleDialog", LocationEventChests, [] { return SaleProducts(); }, "october"},
};

}  // namespace
}  // namespace App
