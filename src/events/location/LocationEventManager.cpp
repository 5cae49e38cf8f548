#include "events/location/LocationEventManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/TimeSyncManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/market/MarketManager.h"
#include "economy/rewards/Delivery.h"
#include "events/EventSystems.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventProgressRewardsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "framework/tables/CsvReader.h"
#include "game/core/GameWorldState.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"
#include "game/designs/LevelFactory.h"
#include "game/player/CurrencyManager.h"
#include "game/stage/GameStageController.h"
#include "game/stage/HandleCurrencyLoadAction.h"
#include "game/stage/StageVisitManager.h"
#include "sales/SalesManager.h"
#include "sales/offers/LocationEventChestsSale.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

// Sends the player home from the island when the connection is lost. It waits one step, so that a pause from the last
// run can end before anybody is told of it.
class EventPauseDialogShowSystem final : public AbstractStageSystem {
    using AbstractStageSystem::AbstractStageSystem;

    void OnStart() override { steps = 0; }
    void Update() override {
        if (steps >= 2 || ++steps < 2) return;
        if (event.IsPausedIn(EventStateId::Active) && AppManager::locationEventManager->CurrentEvent() == &event)
            event.OfferDialog(EventDialogType::Pause);
    }

    int steps = 0;
};

// The prizes that are left are shown when a run begins in the garden, and whenever the player returns to the game
// there.
class ShowEventLocationWindowStageVisitAction final : public StageVisitActionBase {
public:
    ShowEventLocationWindowStageVisitAction() : StageVisitActionBase(StageType::garden) {}

    bool TryTrigger(TiggerReason reason) override {
        const bool isFirstStage = !std::exchange(wasAsked, true);
        if (!IsPlayerIn(GameLevelType::Garden) || (reason == TiggerReason::WorldEnter && !isFirstStage)) return false;
        if (reason == TiggerReason::FocusOn) ShowOrPayPrizesInTime();
        else
            for (LiveEvent* event : AppManager::locationEventManager->GetEvents())
                if (event->GetCurrentState()) ShowOrPayPrizes(*event);
                else ShowOrPayPrizesOnResume(*event);
        return true;
    }

private:
    // The table may have lost prizes that the player lacked. What that reaches on the bar comes without a purchase.
    static void ShowOrPayPrizes(LiveEvent& event) {
        if (!IsPlayerIn(GameLevelType::Garden) || !event.IsIn(EventStateId::Active) || !event.IsTimeKnown() ||
            event.IsOver())
            return;
        AppManager::locationEventProgressRewardsManager->ClaimProgressRewards(event.GetId());
        if (AppManager::locationEventShopRewardsManager->GetCheapestProduct(event.GetId()))
            event.OfferDialog(EventDialogType::Main);
    }

    // The event may have ended while the player was away, which only the next answer of the server tells.
    void ShowOrPayPrizesInTime() {
        nextTime = AppManager::timeSyncManager->Provider().TimeUpdatedEvent.Subscribe([this] {
            nextTime.End();
            for (LiveEvent* event : AppManager::locationEventManager->GetEvents()) ShowOrPayPrizes(*event);
        });
    }

    // Events resume only when the server has told its time, which is usually after the garden was entered.
    void ShowOrPayPrizesOnResume(LiveEvent& event) {
        resumes += event.machine.StateEnterEvent.Subscribe([&event](int) {
            if (!event.machine.RuntimePreviousState()) ShowOrPayPrizes(event);
        });
    }

    bool wasAsked = false;
    Subscriptions resumes;
    Subscription nextTime;
};

class ShowEventLocationInfoStageVisitAction final : public StageVisitActionBase {
public:
    ShowEventLocationInfoStageVisitAction() : StageVisitActionBase(StageType::event_location) {}

    bool TryTrigger(TiggerReason reason) override {
        LiveEvent* event = AppManager::locationEventManager->CurrentEvent();
        if (reason != TiggerReason::WorldEnter || !event) return false;
        if (event->WasDialogShown(EventDialogType::LocationInfo)) return false;
        event->OfferDialog(EventDialogType::LocationInfo, 10);
        return true;
    }
};

// Who arrives while the free chest is ready is shown the chests.
class ShowEventLocationSaleStageVisitAction final : public StageVisitActionBase {
public:
    ShowEventLocationSaleStageVisitAction() : StageVisitActionBase(StageType::event_location) {}

    bool TryTrigger(TiggerReason reason) override {
        if (reason != TiggerReason::WorldEnter || !IsPlayerIn(GameLevelType::EventLocation)) return false;
        const Sale* sale = AppManager::sales->GetSale(SaleId::LocationEventChests);
        return sale && sale->IsPlaying() && sale->IsFreeProductAvailable() &&
               AppManager::sales->ShowDialogIfActive(sale->Id());
    }
};

// Takes out of an island's save what is worth something at home: the currency that lies there goes into the purse, and
// chests that were bought and not opened are returned. Orbs that held either are gone, too.
EntityTypeList TakeWhatWasLeft(const std::string& eventId) {
    const EventLocationConfig* island = ResourcesProvider::LevelFactory->TryGetConfigByEventId(eventId);
    if (!island) return {};
    const PKey slot = PKey::Create(island->id, PKey::Type::Game);
    GameWorldState world = PersistenceManager::Load<GameWorldState>(slot);
    EntitiesListDescription sold;
    for (const MarketProduct* chest : LocationEventChestsSale::Products()) sold.Add(chest->entities);

    EntityTypeList chests;
    const std::string currency = fmt::format("{}{}", EventsManager::CURRENCY_PREFIX, eventId);
    const auto take = [&](EntityType type) {
        const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(type, island->id);
        if (sold.Contains(type)) chests.push_back(type);
        else if (kind && kind->currencySourceType == currency)
            AppManager::currency->ModifyBy(currency, kind->currencySourceAmount);
        else return false;
        return true;
    };
    const int thingsBefore = world.layer.map.Count();
    for (const auto& [id, type] : OrderedMap(world.layer.map)) {
        bool isTaken = take(type);
        const EntityDescription* kind = EntityFactory::Current().GetEntityDescription(type);
        if (const Storehouse* orb = kind && kind->orb ? world.entities.storage.map.Find(id) : nullptr)
            for (const auto& [name, storage] : orb->storageMap)
                for (const EntityPack& pack : storage.content)
                    for (const LazyEntity& thing : pack)
                        if (thing.id.empty()) isTaken |= take(thing.type);  // what has an id is in the layer, too
        if (!isTaken) continue;
        world.layer.map.Remove(id);
        world.entities.RemoveId(id);
    }
    if (world.layer.map.Count() < thingsBefore) PersistenceManager::SaveSnapshot(std::move(world), slot, true);
    return chests;
}

void InitEvent(LiveEvent& event) {
    using namespace EventStateId;
    event.machine.RegisterSystem(std::make_unique<EventPauseDialogShowSystem>(event), {Pause});
    event.machine.OnEntryFrom(Active, {Finishing}, [id = event.GetId()] {
        AppManager::locationEventProgressRewardsManager->ClaimProgressRewards(id);
        PVAnalyticsEvent(AEvent::eventFinish, {{"id", id}, {"content", OAEventParameters()}}).Send();
    });
}

}  // namespace

APP_MODULE(LocationEventManager, locationEventManager, events, marketManager)

std::vector<LiveEvent*> LocationEventManager::GetEvents() const {
    std::vector<LiveEvent*> events;
    for (const auto& event : AppManager::events->GetEventInfos())
        if (IsSupported(event->GetId())) events.push_back(event.get());
    return events;
}

LiveEvent* LocationEventManager::CurrentEvent() const {
    if (!IsPlayerIn(GameLevelType::EventLocation)) return nullptr;
    const auto* island = dynamic_cast<const EventLocationConfig*>(GameStageController::current->StageConfig());
    return island && IsSupported(island->eventId) ? AppManager::events->TryGetInfo(island->eventId) : nullptr;
}

const LocationEventCommonConfig& LocationEventManager::GetConfig(std::string_view eventId) const {
    if (const LocationEventCommonConfig* config = configs.Find(eventId)) return *config;
    throw std::invalid_argument(fmt::format("Can't find the common location config for the event {}", eventId));
}

int LocationEventManager::CurrencyAmount(std::string_view eventId) const {
    return AppManager::currency->GetAmount(GetEventCurrency(eventId));
}

int LocationEventManager::CurrencyWorth(std::string_view eventId) const {
    return AppManager::currency->CalculateExchange(GetEventCurrency(eventId), CurrencyType::Coin);
}

void LocationEventManager::ExchangeCurrency(std::string_view eventId, bool useStore) {
    const std::string currency = fmt::format("{}{}", EventsManager::CURRENCY_PREFIX, eventId);
    const int remains = AppManager::currency->Exchange(currency, CurrencyType::Coin, useStore);
    if (remains < 1) return;
    Change().owedCoins += remains;
    PayOwedCoins();
}

void LocationEventManager::PayOwedCoins() {
    if (Saved().owedCoins < 1 || !IsPlayerIn(GameLevelType::Garden)) return;
    HandleCurrencyLoadAction(std::exchange(Change().owedCoins, 0), OrbType::LocationEventOrb).Execute();
    StageUtils::SaveWorldAlways();
}

void LocationEventManager::SetupMarket() {
    const LiveEvent* event = CurrentEvent();
    if (!event) return;
    AppManager::marketManager->FillProductSet(ProductSet::EVENT_LOCATION, GetConfig(event->GetId()).products);
    AppManager::marketManager->RegisterTab(ProductSet::EVENT_LOCATION, MarketTabId::EventLocation, 3);
}

void LocationEventManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<LocationEventCommonConfig>(csv, asset)) configs[row.eventId] = row;
}

Routine LocationEventManager::Init() {
    for (LiveEvent* event : GetEvents()) InitEvent(*event);
    AppManager::stageVisit->RegisterAction(std::make_unique<ShowEventLocationWindowStageVisitAction>());
    AppManager::stageVisit->RegisterAction(std::make_unique<ShowEventLocationInfoStageVisitAction>());
    AppManager::stageVisit->RegisterAction(std::make_unique<ShowEventLocationSaleStageVisitAction>());
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](auto&) {
        std::vector<std::string> over = AppManager::events->GetRemovedEvents();
        for (const LiveEvent* event : GetEvents())
            if (event->HasFinished()) over.push_back(event->GetId());
        for (const std::string& event : over) {
            DeliverThings(TakeWhatWasLeft(event), OrbType::LocationEventOrb);
            ExchangeCurrency(event, false);  // some of it was in the chests
        }
        PayOwedCoins();
        SetupMarket();
    });
    untilDestroyed += GameStageController::WorldExitEvent.Subscribe([](const GameStageController& stage) {
        if (stage.LevelType() != GameLevelType::EventLocation) return;
        AppManager::marketManager->UnregisterTab(MarketTabId::EventLocation);
        AppManager::marketManager->ClearProductSet(ProductSet::EVENT_LOCATION);
    });
    return BaseAppModule::Init();
}

}  // namespace App
