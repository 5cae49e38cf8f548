/*
 * Carries one sale through its life: Play starts its trigger, Activate begins it and starts its
 * clock, and Deactivate ends it by time, purchase or failure. Products are generated, then
 * validated against the catalogue, and only then given their contents. A real-money purchase
 * leaves an order in the saved state, so that the store's answer can still be matched after the
 * offer has ended. What has to survive a restart is in `state` and is written through Change,
 * while `context` is set only between Play and Stop and so tells whether the sale is playing.
 */
#include "sales/Sale.h"

#include <fmt/chrono.h>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/TimeSyncManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/GameConfig.h"
#include "framework/collections/ListExtender.h"
#include "framework/utils/FollowClock.h"
#include "game/data/EntityFactory.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "sales/SaleForms.h"
#include "sales/SalesManager.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

const MarketProduct* Listed(std::string_view productId) {
    return AppManager::purchaseManager->TryGetProduct(productId);
}

// The local date is put into a UtcDateTime without any shift, so the value stands for a calendar
// day of the player, which changes at local midnight.
UtcDateTime Today() { return {TimeTools::DateTime(TimeTools::NowLocalDate().time_since_epoch())}; }

std::string LocalTimeText(UnixMoment moment) {
    // The local wall time is passed on as if it were UTC, so that gmtime prints it as it is and
    // does not shift it again.
    const TimeTools::DateTime wall(TimeTools::ToLocalDateTime(moment).time_since_epoch());
    return fmt::format("{:%F %T}", fmt::gmtime(TimeTools::GetUnixSeconds(wall)));
}

std::string PricesOf(const MarketProduct& product) {
    return fmt::format("{}, {} ({} in config)", product.Id(), product.price.GetLocalizedString(),
                       product.configPrice.GetLocalizedString());
}

void RequireKnownThings(const SaleProduct& product) {
    for (const auto [type, count] : product.entities)
        if (!EntityFactory::Current().GetEntityDescription(type))
            throw DataError(fmt::format("{} would bring the unknown {}", product.actualProductId, type));
}

// The lambda refers to the product and does not copy it, so use it only while that product lives,
// as in a search that ends within the same call.
auto IsOrderOf(const IProduct& product) {
    return [&product](const SaleOrder& order) { return order.product.actualProductId == product.Id(); };
}

}  // namespace

Sale::Sale(const SaleForm& form) : form(form), trigger(form.conditions(form.id)) { state.version = form.version; }

std::string_view Sale::Id() const { return form.id; }

const SaleConfig* Sale::Config() const { return AppManager::sales->GetConfig(Id()); }

// The save is asked for before the caller has written anything, which works because it is carried
// out later in the frame. Further writes to `state` in the same call are covered by it too.
SaleState& Sale::Change() {
    AppManager::sales->Save();
    return state;
}

void Sale::SetState(SaleState loaded) {
    state = std::move(loaded);
    state.version = form.version;
    // Moves a product from the single fields into the list. std::exchange empties those fields, so
    // that saving and loading again does not add it twice.
    if (!state.actualProduct.empty() || !state.originalProduct.empty())
        state.products.push_back({std::exchange(state.actualProduct, {}), std::exchange(state.originalProduct, {}),
                                  std::exchange(state.entities, {}).value_or(EntitiesListDescription()),
                                  std::exchange(state.discount, 0)});
    trigger.SetState(state.trigger);
    state.trigger = trigger.GetState();
}

std::int64_t Sale::TimeLeft() const {
    return IsActive() ? std::max<std::int64_t>(0, state.endTime - TimeTools::Now()) : 0;
}

// The count belongs to its day: on another day it reads as 0, without any reset at midnight.
int Sale::TodayCount() const { return state.lastDay == Today() ? state.lastDayCount : 0; }

bool Sale::IsFreeProductAvailable() const {
    return AppManager::timeSyncManager->Provider().Time() >= state.nextFreeProductTime;
}

void Sale::Log(std::string_view message) {
    if (GameConfig::buildConfig.DevBuild()) LogWarning("[SALE] [{}] {}", LocalTimeText(TimeTools::Now()), message);
}

// ---- Playing ----

void Sale::Play(GameManager& world) {
    if (state.isPurchased || IsPlaying()) return;
    // The context comes before all that may throw. It makes IsPlaying true, without which the Stop
    // in the catch block would return early and leave running what had started.
    context = {this, &world};
    try {
        trigger.Start(context);
        // Only the first Play in a run does this, for a sale that is already active. Saved
        // products are kept, checked and given fresh contents; new ones are generated only if
        // there are none.
        if (std::exchange(needFirstInit, false) && IsActive()) TryPrepareProducts(state.products.empty());
        OnPlay();
    } catch (const std::exception&) {
        LogException();
        return Stop();
    }
    PlayingChangeEvent.Raise(*this);
}

void Sale::Stop() {
    if (!IsPlaying()) return;
    whilePlaying.Clear();
    delayedDialog.StopRoutines();
    trigger.Stop();
    context = {};
    PlayingChangeEvent.Raise(*this);
}

// ---- Beginning ----

bool Sale::IncludesCurrentDay() const {
    using std::chrono::days, std::chrono::floor;
    // Both moments are cut to whole local days before they are subtracted. For a first launch at
    // 23:50, ten past midnight is already day 2: one day has passed, and 1 is added.
    const auto firstDay = floor<days>(TimeTools::ToLocalDateTime(AppManager::profile->GetFirstLaunchTimestamp()));
    const days passed = floor<days>(TimeTools::NowLocalDateTime()) - firstDay;
    if (!Config() || Config()->duration <= 0) return false;
    const int today = static_cast<int>(passed.count()) + 1;
    // Other offers wait for the one that can be bought only once, so it waits for who was away on its days.
    const bool wasMissed = Config()->isDisposable && state.totalCount == 0 && today >= Config()->FirstDay();
    return wasMissed || Config()->IncludesDay(today);
}

// The trigger comes last, for asking it uses up what it has noted.
bool Sale::CouldBeActivated() {
    if (IsActive() || state.isPurchased || isWithheld) return false;
    const auto active = std::ranges::count_if(AppManager::sales->GetSalesOnStages(form.stages), &Sale::IsActive);
    return active < ACTIVE_SALES_PER_STAGE_LIMIT && IncludesCurrentDay() && IsOfUse() && trigger.IsActive();
}

bool Sale::TryProcessSkip() {
    if (state.skippingCount < 1) return false;
    // The countdown happens inside the log call's argument. Without this line the count would
    // never fall, and the sale would be skipped for ever.
    LogInfo("{} sale was skipped, skips remain: {}", Id(), --Change().skippingCount);
    return true;
}

void Sale::StartClock() {
    Change().startTime = TimeTools::Now();
    state.endTime = state.startTime + (Config() ? Config()->duration : 0);
    state.intendedEndTime = {};
    // Left set, it would make NeedToRegenerateProducts ask again and again, and each time the
    // sale's clock would start anew.
    productsUpdateRequired = false;
}

void Sale::Activate() {
    if (IsActive()) return;
    OnBeforeActivate();
    StartClock();
    // TodayCount compares with `lastDay`, so the count has to be taken before the day is
    // overwritten. With 3 activations yesterday it gives 0 + 1 = 1; the other way round it would
    // give 4.
    state.lastDayCount = TodayCount() + 1;
    state.lastDay = Today();
    ++state.totalCount;
    ++sessionCount;
    reason = trigger.Reason();
    Guard([this] { trigger.SetNextCondition(); });
    state.trigger = trigger.GetState();
    Log(fmt::format("Activate sale {}: end time - {}, total count - {}, day count - {}, session count - {}", Id(),
                    LocalTimeText(state.endTime), state.totalCount, state.lastDayCount, sessionCount));
    // On failure the sale has been deactivated already, and the attempt stays in the counts.
    // `isActive` is set only afterwards, so listeners to ActiveChangeEvent find the products
    // ready.
    if (!TryPrepareProducts(true)) return;
    state.isActive = true;
    ActiveChangeEvent.Raise(*this);
    ReportStart();
    if (IsPlaying()) delayedDialog.StartRoutine(ShowDialogWithDelay());
}

void Sale::ReportStart() const {
    const OAEventParameters count{{"day", state.lastDayCount}, {"session", sessionCount}, {"total", state.totalCount}};
    PVAnalyticsEvent(AEvent::stockStart,
                     {{"item", std::string(Id())}, {"duration", state.endTime - state.startTime}, {"count", count}})
        .Send();
}

// ---- Products ----

void Sale::RegenerateProducts() {
    StartClock();
    if (!TryPrepareProducts(true)) return;
    LogInfo("{} was updated", Id());
    ProductsRegeneratedEvent.Raise();
}

// False when the sale has ended over it.
bool Sale::TryPrepareProducts(bool generate) {
    try {
        // The right side of an assignment is evaluated first, so if GenerateProducts throws, the
        // former list is still whole.
        if (generate) Change().products = GenerateProducts();
        // Validation has to come first, because SetupActualProductContent dereferences the
        // catalogue entry without asking whether there is one.
        if (ValidateProducts()) {
            for (SaleProduct& product : Change().products) SetupActualProductContent(product);
            for (const SaleProduct& product : state.products) RequireKnownThings(product);
            return true;
        }
        LogError("Products for sale {} were generated wrong", Id());
    } catch (const SaleDataError&) {
        LogException();
        Deactivate(DeactivateCause::InvalidSaleData);
        return false;
    } catch (const std::exception&) {
        LogException();
    }
    // Reached after a failed validation and after exceptions other than SaleDataError, which has
    // returned with its own cause.
    Deactivate(DeactivateCause::InvalidProducts);
    return false;
}

bool Sale::ValidateProducts() const {
    if (state.products.empty()) throw std::logic_error(fmt::format("No products were generated for sale {}", Id()));
    Log(fmt::format("Validate products for sale {}:", Id()));
    for (const SaleProduct& product : state.products) {
        const MarketProduct *actual = Listed(product.actualProductId), *original = Listed(product.originalProductId);
        if (!actual || (!original && !product.originalProductId.empty())) return false;
        Log("Actual - " + PricesOf(*actual));
        Log(original ? "  Original - " + PricesOf(*original) : "Original product wasn't set");
    }
    return true;
}

bool Sale::IsOfUse() const {
    // An empty list passes, so a sale that has had no products yet can begin. An unlisted product
    // passes too, for ValidateProducts is what turns it down.
    return std::ranges::all_of(state.products, [](const SaleProduct& product) {
        const MarketProduct* listed = Listed(product.actualProductId);
        return !listed || listed->IsStillOffered();
    });
}

void Sale::SetupActualProductContent(SaleProduct& product) {
    const MarketProduct& listed = *Listed(product.actualProductId);
    product.entities = listed.entities;
    product.discount = listed.discount;
}

void Sale::RequireGoods(const SaleProduct& product) {
    if (product.entities.FullCount() < 1 && Listed(product.actualProductId)->resources.IsEmpty())
        throw DataError(fmt::format("{} would bring nothing", product.actualProductId));
}

const SaleProducts& Sale::GetProducts() const {
    for (const SaleProduct& product : state.products) {
        if (!Listed(product.actualProductId))
            throw DataError(fmt::format("Actual product with {} id wasn't found", product.actualProductId));
        if (!product.originalProductId.empty() && !Listed(product.originalProductId))
            throw DataError(fmt::format("Original product with {} id wasn't found", product.originalProductId));
    }
    return state.products;
}

// ---- The dialog ----

void Sale::ShowDialog() {
    // Cancels the delayed opening, so that a dialog shown earlier by other means does not come up
    // a second time.
    delayedDialog.StopRoutines();
    if (!dialog) AppManager::sales->ShowDialogEvent.Raise(*this);
}

Routine Sale::ShowDialogWithDelay() {
    co_await Seconds(ShowDialogDelay);
    while (AppManager::sales->IsDialogOpenEvent.Invoke(true) || !GameStageController::IsWorldActive())
        co_await NextFrame();
    ShowDialog();
}

// ---- Ending ----

void Sale::FollowClock() {
    // The duration is taken before the call, which may move `endTime`. The start is then moved
    // along: if an end of 160 with a start of 100 becomes 130, the start becomes 70 and the length
    // stays 60.
    const std::int64_t duration = state.endTime - state.startTime;
    if (IsActive() && Orvalib::FollowClock(state.endTime, duration, state.intendedEndTime))
        Change().startTime = state.endTime - duration;
}

std::optional<DeactivateCause> Sale::NeedToDeactivate() const {
    // An unanswered purchase holds back every cause, even a forced one. After that a forced end
    // goes before a useless offer, and that before the time.
    if (!IsActive() || !pendingPurchase.empty()) return {};
    if (deactivateRequired) return DeactivateCause::Forced;
    if (!IsOfUse()) return DeactivateCause::NotApplicable;
    // Only the end by time waits for an open dialog, unless the form allows otherwise.
    if (TimeLeft() > 0 || (dialog && !form.allowDeactivateWhenDialogIsOpen)) return {};
    return DeactivateCause::TimeLeft;
}

void Sale::Deactivate(DeactivateCause cause) {
    delayedDialog.StopRoutines();
    deactivateRequired = false;
    // The flag is cleared before the event, so listeners already see an inactive sale. A failed
    // activation gets here with the flag unset, and then raises only DeactivateEvent.
    if (std::exchange(Change().isActive, false)) ActiveChangeEvent.Raise(*this);
    DeactivateEvent.Raise(*this, cause);
    OnDeactivated(cause);
}

// ---- Buying ----

bool Sale::Offers(const IProduct& product) const {
    return IsActive() && std::ranges::count(state.products, product.Id(), &SaleProduct::actualProductId) > 0;
}

// An earlier order of the same product stays below the new one: it may be paid for, with the store's answer still to
// come.
void Sale::OnPurchaseStart(const IProduct& product) {
    // What costs no real money is paid inside this call or not at all, so it needs no saved order.
    if (!Offers(product) || !product.GetPrice().IsRealMoney()) return;
    Change().orders.push_back(*CurrentOrder(product));
    pendingPurchase = product.Id();
}

void Sale::OnPurchaseFail(const IProduct& product) {
    // OnPurchaseStart sets the pending id and adds the order together, so while the id matches,
    // the last order is the one to take back. A second failure for the same purchase finds no id
    // and does nothing.
    if (pendingPurchase != product.Id()) return;
    pendingPurchase.clear();
    Change().orders.pop_back();
}

std::optional<SaleOrder> Sale::CurrentOrder(const IProduct& product) const {
    const auto offered = std::ranges::find(state.products, product.Id(), &SaleProduct::actualProductId);
    if (offered == state.products.end()) return {};
    return SaleOrder{*offered, state.targetEntityType};
}

// Without a saved order, as after a kill in the frame of the tap, the last products stand for it.
std::optional<SaleOrder> Sale::FindOrder(const IProduct& product) const {
    const auto latest = std::find_if(state.orders.rbegin(), state.orders.rend(), IsOrderOf(product));
    if (latest != state.orders.rend()) return *latest;
    // Real money may be confirmed after the end of the sale, so the last products still count for
    // it. Other prices are paid at once, and count only while it is active.
    return IsActive() || product.GetPrice().IsRealMoney() ? CurrentOrder(product) : std::nullopt;
}

bool Sale::CanDeliver(const SaleOrder& order) const { return IsKnown(order.product.entities); }

bool Sale::TryProcessSuccessfulPurchase(const IProduct& product) {
    const std::optional<SaleOrder> order = FindOrder(product);
    if (!order) return false;
    // Earlier orders of the same product go as well; the reward below uses the copy that FindOrder
    // returned.
    std::erase_if(Change().orders, IsOrderOf(product));
    if (pendingPurchase == product.Id()) pendingPurchase.clear();
    Guard([&] { ApplyReward(*order); });
    const bool isDisposable = Config() && Config()->isDisposable;
    // A late answer for a product that is no longer offered leaves the present offer running,
    // unless the sale can be bought only once.
    if (Offers(product) || (IsActive() && isDisposable)) Deactivate(DeactivateCause::Purchase);
    if (isDisposable) {
        Stop();
        Change().isPurchased = true;
    }
    return true;
}

}  // namespace App
