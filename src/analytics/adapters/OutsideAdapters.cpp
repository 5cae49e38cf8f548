/*
 * Translates prepared events into calls for outside analytics services. An adapter's Init queues
 * the calls that start its service and then awaits BaseOAAdapter::Init, after which Send lets
 * events through to Deliver. Deliver picks a call by the destination's name for the event,
 * reshapes the parameters and queues it through Call, which adds it to OutsideServices under the
 * adapter's Id. The helpers take values out of the parameters, so that what remains can go along
 * as extra data without repeating them.
 */
#include "analytics/adapters/OutsideAdapters.h"

#include "analytics/adapters/OutsideServices.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "framework/GameConfig.h"

namespace Orvalib {
namespace {

bool IsProduction() { return GameConfig::buildConfig.productionAnalytics; }

// Null for a value that is no text.
AnalyticsValue TextOrNull(OAEventParameters& parameters, std::string_view key) {
    // For optional fields: a number under this key becomes null and the call still goes out, where
    // Required would throw.
    AnalyticsValue value = parameters.Extract(key);
    return value.As<std::string>() ? value : AnalyticsValue();
}

// Takes the value out, and throws unless it is a T. A missing text is accepted as null.
template <class T>
AnalyticsValue Required(OAEventParameters& parameters, std::string_view key) {
    AnalyticsValue value = parameters.Extract(key);
    // The exception for null covers texts only, so a missing price throws. The analytics service
    // catches and logs it, and this listener loses the event while the others still get theirs.
    if (value.As<T>() || (value.IsNull() && std::is_same_v<T, std::string>)) return value;
    throw std::invalid_argument(fmt::format("{} cannot be of the type {}", key, value.TypeName()));
}

}  // namespace

void OutsideAdapter::Call(std::string_view method, OAEventParameters arguments) const {
    // The Id that picks the adapter's configuration also tells the services whose call this is.
    OutsideServices::Current().Add({Id(), method, std::move(arguments)});
}

// Outside production the whole object is deactivated, and the service takes only listeners that
// are active when it is initialized.
COMPONENT(MobileAnalyticsAdapter)

void MobileAnalyticsAdapter::OnCreated() { Object().SetActive(IsProduction()); }

Routine MobileAnalyticsAdapter::Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) {
    OutsideServices::Current().CheckDependencies(Id());
    // Has to be a reference: the answer to the check arrives later, and a copy would stay empty
    // for as long as the wait below lasts.
    const std::optional<std::string>& status = OutsideServices::Current().dependencyStatus;
    co_await Until([&] { return status.has_value(); });
    // Any other status skips only the settings. The base Init still runs, so the adapter becomes
    // ready either way.
    if (status == "Available") Configure();
    else LogError("Mobile analytics cannot resolve its dependencies: {}", *status);
    co_await BaseOAAdapter::Init(config, categoryFilter);
}

// Runs before the base Init, so these settings are queued ahead of the first event.
void MobileAnalyticsAdapter::Configure() {
    const bool console = GameConfig::buildConfig.console;
    Call("SetCollectionEnabled", {{"enabled", IsProduction()}});
    Call("SetUserProperty", {{"name", "sign_up_method"}, {"value", "Google"}});
    if (console) Call("SetLogLevel", {{"level", "debug"}});
    Call("SetSessionTimeout", {{"minutes", 30}});
    if (console) LogInfo("Mobile analytics initialized");
}

// A name that is not listed here goes out as configured; purchase, for example, stays purchase.
BaseOAAdapter::Renames MobileAnalyticsAdapter::GetEventsMap() const {
    return {{OAEventName::TutorialStart, "tutorial_begin"},
            {OAEventName::TutorialComplete, "tutorial_complete"},
            {OAEventName::LevelStart, "level_start"},
            {OAEventName::LevelEnd, "level_end"}};
}

void MobileAnalyticsAdapter::Deliver(const std::string&, const std::string& name, OAEventParameters parameters) {
    // Whole numbers are tried first so that they stay whole instead of being sent as general
    // numbers. Whatever is neither goes as text.
    for (auto& [key, value] : parameters.entries)
        if (const auto whole = value.AsWhole()) value = *whole;
        else if (const auto number = value.AsNumber()) value = *number;
        else value = value.ToString();
    Call("LogEvent", {{"name", name}, {"parameters", parameters}});
}

// Outside production only the component is disabled, which makes the base Send return before
// Deliver.
COMPONENT(InstallTrackingAnalyticsAdapter)

void InstallTrackingAnalyticsAdapter::OnCreated() { SetEnabled(IsProduction()); }

Routine InstallTrackingAnalyticsAdapter::Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) {
    // The key and the app id have to be queued before Start, which relies on them.
    Call("Init", {{"devKey", DevKey}, {"appId", GameConfig::buildConfig.packageName}});
    Call("Start");
    co_await BaseOAAdapter::Init(config, categoryFilter);
}

// Applies to a field's whole path when the handlers are built, so by the time of Deliver a field
// count is already called quantity. An entry that maps a name to itself changes nothing.
BaseOAAdapter::Renames InstallTrackingAnalyticsAdapter::GetParametersMap() const {
    return {{"productId", "content_id"},
            {"count", "quantity"},
            {"contentType", "content_type"},
            {"price", "price"},
            {"levelAchieved", "level_achieved"},
            {"level", "level"},
            {"revenue", "revenue"},
            {"currency", "currency"},
            {"transactionId", "receipt_id"}};
}

void InstallTrackingAnalyticsAdapter::Deliver(const std::string&, const std::string& name,
                                              OAEventParameters parameters) {
    // Every value goes as text, numbers included: a quantity of 2 is sent as a string.
    for (auto& [key, value] : parameters.entries) value = value.Stringify();
    Call("SendEvent", {{"name", name}, {"parameters", parameters}});
}

COMPONENT(SocialAnalyticsAdapter)

Routine SocialAnalyticsAdapter::Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) {
    Call("Init");
    LogInfo("Social analytics is ready");
    Call("ActivateApp");
    co_await BaseOAAdapter::Init(config, categoryFilter);
    // ActivateApp is queued once at the start and again each time the game comes back from a
    // pause; going into the pause queues nothing.
    pause = Frame::Current().PauseEvent.Subscribe([this](bool paused) {
        if (!paused) Call("ActivateApp");
    });
}

void SocialAnalyticsAdapter::Deliver(const std::string&, const std::string& name, OAEventParameters parameters) {
    // The names compared here are those after configuration and renaming, so an event configured
    // under another name takes the general branch below.
    if (name == OAEventName::Progress) return;
    if (name != OAEventName::Purchase) return Call("LogAppEvent", {{"name", name}, {"parameters", parameters}});
    // Revenue and currency are taken out before the call is put together, so the parameters sent
    // with it no longer contain them.
    const float amount = parameters.Extract<Decimal>("revenue").ToFloat();
    const AnalyticsValue currency = Required<std::string>(parameters, "currency");
    Call("LogPurchase", {{"amount", amount}, {"currency", currency}, {"parameters", parameters}});
}

COMPONENT(GameMetricsAnalyticsAdapter)

void GameMetricsAnalyticsAdapter::OnCreated() { SetEnabled(IsProduction()); }

Routine GameMetricsAnalyticsAdapter::Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) {
    Call("Init");
    co_await BaseOAAdapter::Init(config, categoryFilter);
}

void GameMetricsAnalyticsAdapter::Deliver(const std::string&, const std::string& name, OAEventParameters parameters) {
    // Purchases and resources have calls of their own with fixed fields; everything else becomes a
    // design event, which carries at most one parameter.
    if (name == OAEventName::Purchase) BusinessEvent(parameters);
    else if (name == OAEventName::ResourceGot) ResourceEvent("source", parameters);
    else if (name == OAEventName::ResourceSpent) ResourceEvent("sink", parameters);
    else DesignEvent(name, parameters);
}

// There is no cart type: the context of an event is a plain record by the time it arrives here.
void GameMetricsAnalyticsAdapter::BusinessEvent(OAEventParameters& parameters) const {
    // Multiplied as a decimal, because truncation would punish binary rounding: 4.99 gives exactly
    // 499, where a float just below it could end as 498. Fractions of a cent are cut off, so 1.999
    // gives 199.
    const auto cents = static_cast<int>((parameters.Extract<Decimal>("revenue") * 100).Truncate());
    Call("NewBusinessEvent", {{"currency", TextOrNull(parameters, "currency")},
                              {"amount", cents},
                              {"itemType", TextOrNull(parameters, "contentType")},
                              {"itemId", TextOrNull(parameters, "productId")},
                              {"cartType", nullptr},
                              {"receipt", TextOrNull(parameters, "receipt")}});
}

// The direction lies in flow alone; the amount is passed on as it comes. Spending 50 gold on a
// chest in the shop gives sink, currency gold, amount 50, itemType shop and itemId chest, from the
// parameters type, count, context and item.
void GameMetricsAnalyticsAdapter::ResourceEvent(std::string_view flow, OAEventParameters& parameters) const {
    Call("NewResourceEvent", {{"flow", flow},
                              {"currency", TextOrNull(parameters, "type")},
                              {"amount", parameters.Extract<int>("count")},
                              {"itemType", TextOrNull(parameters, "context")},
                              {"itemId", TextOrNull(parameters, "item")}});
}

// Only the first parameter counts: a number is the event's value, anything else a part of its id.
void GameMetricsAnalyticsAdapter::DesignEvent(const std::string& name, const OAEventParameters& parameters) const {
    // Has to come first, since front() needs an entry. Which parameter is in front depends on the
    // configured fields, because FilterParams fills the map from them.
    if (parameters.entries.empty()) return Call("NewDesignEvent", {{"id", name}});
    const auto& [key, value] = parameters.entries.front();
    // For levelEnd, a first parameter level of 7 gives the id levelEnd:level with the value 7,
    // while a mode of hard gives levelEnd:mode:hard without a value.
    if (const auto number = value.AsNumber())
        Call("NewDesignEvent", {{"id", name + ':' + key}, {"value", static_cast<float>(*number)}});
    else Call("NewDesignEvent", {{"id", name + ':' + key + ':' + value.Stringify()}});
}

// Has no start-up calls of its own: Deliver sends a purchase as a transaction and any other event
// whole, as a custom event.
COMPONENT(NativeAnalyticsAdapter)

void NativeAnalyticsAdapter::Deliver(const std::string&, const std::string& name, OAEventParameters parameters) {
    if (name != OAEventName::Purchase) return Call("CustomEvent", {{"name", name}, {"data", parameters}});
    // The entries of a braced list are evaluated from left to right, so data has to stay last: by
    // then the four named values are out of the parameters and are not sent twice. A missing text
    // goes as null, but a missing price throws before anything is queued.
    Call("Transaction", {{"context", Required<std::string>(parameters, "context")},
                         {"price", Required<float>(parameters, "price")},
                         {"itemId", Required<std::string>(parameters, "productId")},
                         {"transactionId", Required<std::string>(parameters, "transactionId")},
                         {"data", parameters}});
}

}  // namespace Orvalib
