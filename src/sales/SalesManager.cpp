#include "sales/SalesManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "events/location/LocationEventManager.h"
#include "framework/assets/ContentTrial.h"
#include "game/data/PVAssert.h"
#include "game/data/StageUtils.h"
#include "game/land/FogOfWarManager.h"
#include "sales/SaleForms.h"

using namespace Orvalib;
using Game::GameLevelType;

namespace App {
namespace {

// The id under which it is saved that the player has been shown this sale, or has bought it; none if they never were.
std::string_view FindProgress(const SalesState& saved, std::string_view id) {
    if (const SaleState* state = saved.sales.Find(id); state && (state->totalCount != 0 || state->isPurchased))
        return id;
    return id == SaleId::StarterPack ? FindProgress(saved, SaleId::StarterPack2) : std::string_view();
}

// False for an offer that is still open to the player, but brings something that the game does not know.
bool IsKnown(const SaleState& saved) {
    if (!saved.isActive || saved.endTime < TimeTools::Now()) return true;
    for (const SaleProduct& product : saved.products) {
        if (!AppManager::purchaseManager->TryGetProduct(product.actualProductId)) return false;
        if (!App::IsKnown(product.entities)) return false;
    }
    return true;
}

}  // namespace

APP_MODULE(SalesManager, sales, fogOfWar, resourceProvider, purchaseManager, configManager, locationEventManager)

Sale* SalesManager::GetSale(std::string_view id) const {
    const auto found = std::ranges::find(sales, id, &Sale::Id);
    return found == sales.end() ? nullptr : found->get();
}

std::vector<Sale*> SalesManager::GetSalesOnStages(GameLevelType stages) const {
    std::vector<Sale*> found;
    for (const auto& sale : sales)
        if (static_cast<int>(sale->form.stages) & static_cast<int>(stages)) found.push_back(sale.get());
    return found;
}

bool SalesManager::ShowDialogIfActive(std::string_view id) const {
    Sale* sale = GetSale(id);
    if (!sale || !sale->IsActive()) return false;
    sale->ShowDialog();
    return true;
}

void SalesManager::BuySale(std::string_view id, int productIndex) const {
    const Sale* sale = GetSale(id);
    if (!sale || !sale->IsActive() || sale->GetProducts().empty()) return;
    MarketProduct& product =
        *AppManager::purchaseManager->TryGetProduct(sale->GetProducts().at(productIndex).actualProductId);
    const PurchaseContext context;
    PVAnalyticsEvent(AEvent::buyButton, {{"item", std::string(id)},
                                         {"productId", product.Id()},
                                         {"price", product.price.value},
                                         {"currency", product.price.currency},
                                         {"isIAP", true},
                                         {"level", context.level},
                                         {"context", context.appState}})
        .Send();
    AppManager::purchaseManager->BuyProduct(product);
}

bool SalesManager::MustWait(const IProduct& product) const {
    return std::ranges::any_of(Sellers(), [&](const Sale* sale) {
        const std::optional<SaleOrder> order = sale->FindOrder(product);
        const bool isElsewhere = sale->form.stages == GameLevelType::Garden && !Game::StageUtils::IsGarden();
        return order && (isElsewhere || !sale->CanDeliver(*order));
    });
}

std::vector<Sale*> SalesManager::Sellers() const {
    std::vector<Sale*> all;
    for (const auto* list : {&sales, &withdrawn})
        for (const auto& sale : *list) all.push_back(sale.get());
    return all;
}

// All forms of a sale deliver alike, so any of them serves.
void SalesManager::KeepOrdersOfWithdrawnSales() {
    const auto forms = SaleForm::All();
    for (const auto [id, state] : Saved().sales) {
        const auto form = std::ranges::find(forms, id, &SaleForm::id);
        if (state.orders.empty() || GetSale(id) || form == forms.end()) continue;
        withdrawn.emplace_back(form->make(*form))->SetState({.totalCount = 1, .orders = state.orders});
    }
}

// Who has paid sees each bundle from its first price again. The bundle that is being bought is still active here.
void SalesManager::OnPurchaseSuccess(const IProduct& product) {
    if (product.GetPrice().IsRealMoney())
        for (auto [id, counter] : Change().bundleCounters) counter = GetSale(id) && GetSale(id)->IsActive();
    for (Sale* sale : Sellers())
        if (sale->TryProcessSuccessfulPurchase(product)) return;
}

int SalesManager::GetBundleSaleCounter(std::string_view id) const {
    const int* counter = Saved().bundleCounters.Find(id);
    return counter ? *counter : 0;
}

void SalesManager::IncreaseBundleSaleCounter(std::string_view id) {
    int& counter = Change().bundleCounters[id];
    counter = counter < tables.bundlePrices.MaxShowNumber() ? counter + 1 : BundleSalePriceConfig::ShowNumberStartCount;
}

// A sale with a problem is withheld. An error would refuse all of the content that is on trial, so there it only warns.
void SalesManager::Validate() const {
    const MarketProducts catalogue = AppManager::purchaseManager->GetAllProducts();
    OrderedSet<std::string> problems;
    for (const auto& sale : sales) {
        SaleCheck check{tables, catalogue, AppManager::configManager->Get<EventChestsSaleConfig>(),
                        fmt::format("the sale {}", sale->Id())};
        if (!GetConfig(sale->Id())) check.problems.Add("There is no row for " + check.source);
        sale->CheckProducts(check);
        sale->isWithheld = !check.problems.IsEmpty();
        for (const std::string& problem : check.problems) problems.Add(problem);
    }
    if (ContentTrial::Current().IsOfNewList()) {
        for (const std::string& problem : problems) LogWarning("{}", problem);
        return;
    }
    for (const std::string& problem : problems) Game::PVAssert::IsTrue(false, problem);
    tables.bundleContents.Validate();
    for (const auto [id, bundle] : tables.healOrbBundlesMap) bundle.rewardGenerator.Validate("heal orb bundle " + id);
}

void SalesManager::AddPackage(IAssetSource& package) {
    for (const std::string_view type : AssetTypes())
        for (const Asset& table : package.ReadAll(type))
            ContentTrial::Current().Excuse([&] { tables.AddTable(type, table.bytes, table.name); });
}

// False for a sale that stays out of this run, because its progress was saved by a form that this one cannot go on
// with. That progress then waits under its version, for content that plays it again. The orders stay with the sale, and
// what was to be bought once is not sold again in another version.
bool SalesManager::Resume(const SaleForm& form) {
    const auto nameOf = [&form](int version) { return fmt::format("{} {}", form.id, version); };
    const std::string found(FindProgress(Saved(), form.id));
    if (!found.empty()) {
        SaleState progress = *Saved().sales.Find(found);
        const int version = found == form.id ? progress.version : 2;
        if (form.IsCompatible(version)) return true;
        if (progress.isPurchased) {
            progress.trigger = 0;  // a step of the other form
            Change().sales[form.id] = std::move(progress);
            return true;
        }
        Change().sales.Remove(found);
        state.sales[form.id] = {.orders = std::exchange(progress.orders, {})};
        state.sales[nameOf(version)] = std::move(progress);
    }
    const SaleState* own = Saved().sales.Find(nameOf(form.version));
    if (!own) return found.empty();
    SaleState progress = *own;
    progress.orders = std::move(Change().sales[form.id].orders);
    state.sales[form.id] = std::move(progress);
    state.sales.Remove(nameOf(form.version));
    return true;
}

Routine SalesManager::Init() {
    for (const SaleForm& form : SaleForm::All()) {
        const SaleConfig* config = GetConfig(form.id);
        if (form.version != (config ? config->version : 1) || !Resume(form)) continue;
        const SaleState* saved = Saved().sales.Find(form.id);
        if (saved && !IsKnown(*saved)) continue;
        sales.push_back(form.make(form));
        if (saved) sales.back()->SetState(*saved);
    }
    KeepOrdersOfWithdrawnSales();

    untilDestroyed +=
        AppManager::fogOfWar->ShowSaleEvent.Subscribe([this](std::string_view id) { return ShowDialogIfActive(id); });
    PurchaseManager& purchases = *AppManager::purchaseManager;
    untilDestroyed += purchases.MustWaitEvent.Subscribe([this](const IProduct& product) { return MustWait(product); });
    untilDestroyed += purchases.PurchaseStartEvent.Subscribe([this](const IProduct& product) {
        for (const auto& sale : sales) sale->OnPurchaseStart(product);
    });
    untilDestroyed += purchases.PurchaseFailEvent.Subscribe([this](const IProduct& product) {
        for (const auto& sale : sales) sale->OnPurchaseFail(product);
    });
    untilDestroyed +=
        purchases.PurchaseSuccessEvent.Subscribe([this](const IProduct& product) { OnPurchaseSuccess(product); });
    return BaseAppModule::Init();
}

void SalesManager::Gather(SalesState& saved) {
    for (const auto& sale : sales) saved.sales[sale->Id()] = sale->State();
    for (const auto& sale : withdrawn)
        if (sale->State().isPurchased) saved.sales[sale->Id()] = sale->State();
        else saved.sales[sale->Id()].orders = sale->State().orders;
}

}  // namespace App
