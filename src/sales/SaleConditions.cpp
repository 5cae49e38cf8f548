/*
 * Makes the conditions that decide when a sale is due. A level condition runs its test against the
 * present state, an edge condition subscribes to an event whose handler sets a flag, and a
 * composite joins others or negates one. The factories return them unstarted: subscribing,
 * counting and finding a live event wait for OnStart, when the context of the playing sale is
 * there. Asking an occurrence uses up what it has noted, so the order inside Every and Any is part
 * of their meaning. `named` lists the game actions that a condition refers to, and composites
 * gather it from their children.
 */
#include "sales/SaleConditions.h"

#include "analytics/SessionTracker.h"
#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "game/actions/GameConditionTracker.h"
#include "game/actions/GameEvent.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "sales/GameSalesController.h"
#include "sales/SalesManager.h"

using namespace Game;

namespace App::When {
namespace {

// Answers from the state of this moment.
class LevelCondition final : public SaleTriggerCondition {
public:
    using Test = std::function<bool(const SaleContext& context)>;
    LevelCondition(std::string name, Test test) : SaleTriggerCondition(std::move(name)), test(std::move(test)) {}

private:
    bool TriggerCondition() override { return test(context); }

    const Test test;
};

SaleCondition Level(std::string name, LevelCondition::Test test) {
    return std::make_unique<LevelCondition>(std::move(name), std::move(test));
}

// Listens to one event, whose handler sets the flag.
class EdgeCondition final : public SaleTriggerOnceCondition {
public:
    using Listen = std::function<Subscription(GameManager& world, bool& isComplete)>;
    EdgeCondition(std::string name, Listen listen)
        : SaleTriggerOnceCondition(std::move(name)), listen(std::move(listen)) {}

private:
    // The handler writes to `isComplete` through a reference to this object, so its subscription
    // must not outlive the condition. Keeping it in `whileStarted` ties the two together.
    void OnStart() override { whileStarted += listen(*context.Manager, isComplete); }

    const Listen listen;
};

SaleCondition Edge(std::string name, EdgeCondition::Listen listen) {
    return std::make_unique<EdgeCondition>(std::move(name), std::move(listen));
}

// Owns its children and starts and stops all of them together, even those that a later question
// may not reach. Its own name is empty, because Reason puts one together from the children.
class CompositeCondition final : public SaleTriggerCondition {
public:
    enum Kind { Every, Any, Inverse };
    CompositeCondition(Kind kind, SaleConditions children)
        : SaleTriggerCondition({}), kind(kind), children(std::move(children)) {
        // `this->` is needed here: the parameter of the same name has just been moved from, and a
        // loop over it would find nothing. The names are copied now, so a child must have its
        // `named` before it is passed in.
        for (const SaleCondition& child : this->children)
            named.insert(named.end(), child->named.begin(), child->named.end());
    }

    std::string Reason() const override {
        // For Any the reason is the child that held when last asked, and empty if none did. Every
        // joins all of its children, as in "fewer than 1 today, all keepers fell asleep".
        if (kind == Any) return holding ? holding->Reason() : "";
        std::vector<std::string> reasons;
        for (const SaleCondition& child : children) reasons.push_back(child->Reason());
        return fmt::format("{}{}", kind == Inverse ? "not: " : "", fmt::join(reasons, ", "));
    }

private:
    void OnStart() override {
        for (const SaleCondition& child : children) child->Start(context);
    }
    void OnStop() override {
        for (const SaleCondition& child : children) child->Stop();
    }
    bool TriggerCondition() override {
        // Stops at the first child that is false. In Every(DayCount(1), AllDragonsFellAsleep()) a
        // sale that already came today fails on the count, so the keepers' sleep is not asked
        // about and stays noted. Occurrences therefore belong last.
        if (kind == Every) return std::ranges::all_of(children, &SaleTriggerCondition::IsTrue);
        const auto found = std::ranges::find_if(children, &SaleTriggerCondition::IsTrue);
        // Points into `children`, which is const and lives as long as this object, so the pointer
        // stays good for Reason.
        holding = found == children.end() ? nullptr : found->get();
        // Inverse holds when no child does, which for its single child is plain negation.
        return kind == Any ? holding != nullptr : holding == nullptr;
    }

    const Kind kind;
    const SaleConditions children;
    const SaleTriggerCondition* holding = nullptr;
};

// A sale that the game does not have has never come.
int SessionCount(std::string_view saleId) {
    const Sale* sale = AppManager::sales->GetSale(saleId);
    return sale ? sale->SessionCount() : 0;
}

int TotalCount(std::string_view saleId) {
    const Sale* sale = AppManager::sales->GetSale(saleId);
    return sale ? sale->State().totalCount : 0;
}

// The limit itself still counts: with a start at 1000 and 500 allowed, 1500 holds and 1501 does
// not. RegenerateProducts sets the start again, so renewed products also count as a beginning.
bool HasJustBegun(const Sale& sale, std::int64_t inTime) {
    return sale.IsActive() && Orvalib::TimeTools::Now() - sale.State().startTime <= inTime;
}

class SaleTriggerGameCondition final : public SaleTriggerCondition {
public:
    // The base class is initialized before the members, so the name is built from `counted` while
    // it is still whole, and only then is it moved into `condition`.
    explicit SaleTriggerGameCondition(GameCondition counted)
        : SaleTriggerCondition(counted.action + (counted.filter.empty() ? "" : ' ' + counted.filter)),
          condition(std::move(counted)) {
        named = {condition};
    }

private:
    void OnStart() override {
        // Each start makes a new tracker, so progress from an earlier start is dropped. The
        // tracker of that start is deleted only here.
        tracker = std::make_unique<GameConditionTracker>(condition);
        tracker->Start();
    }
    // The sale may be stopped inside an event that the tracker is counting, so it is not deleted here.
    void OnStop() override {
        // There may be no tracker yet, for instance when an earlier child of the same composite
        // threw while it was starting.
        if (tracker) tracker->Dispose();
    }
    bool TriggerCondition() override { return tracker->IsComplete(); }

    const GameCondition condition;
    std::unique_ptr<GameConditionTracker> tracker;
};

class SaleTriggerActiveEventCondition final : public SaleTriggerCondition {
public:
    explicit SaleTriggerActiveEventCondition(const std::string& eventId)
        : SaleTriggerCondition(eventId + " is active"), eventId(eventId) {}

private:
    void OnStart() override {
        // The event is looked up at the start and not in the constructor, since triggers are built
        // together with their sales. For an unknown id the exception leaves OnStart, and
        // Sale::Play logs a sale that cannot start.
        event = AppManager::events->TryGetInfo(eventId);
        if (!event) throw std::invalid_argument("Event " + eventId + " not found");
    }
    bool TriggerCondition() override { return event->IsIn(EventStateId::Active); }

    const std::string eventId;
    Ref<LiveEvent> event;
};

}  // namespace

SaleCondition Every(SaleConditions conditions) {
    return std::make_unique<CompositeCondition>(CompositeCondition::Every, std::move(conditions));
}

SaleCondition Any(SaleConditions conditions) {
    return std::make_unique<CompositeCondition>(CompositeCondition::Any, std::move(conditions));
}

SaleCondition Inverse(SaleCondition condition) {
    return std::make_unique<CompositeCondition>(CompositeCondition::Inverse, List(std::move(condition)));
}

SaleCondition IfTriggerIsNotActive(SaleCondition condition, std::string_view saleId) {
    // The id is copied, because the lambda outlives the argument. A sale that is not found counts
    // as not due.
    const auto isNotActive = [id = std::string(saleId)](const SaleContext& context) {
        Sale* other = context.Manager->Get<GameSalesController>()->TryGetSale(id);
        return !other || !other->IsTriggerActive();
    };
    // The given condition is asked first. Only when it holds is the other sale's trigger
    // questioned, which would otherwise lose what it has noted for nothing.
    return Every(std::move(condition), Level(fmt::format("{} is not due", saleId), isNotActive));
}

// ---- Activations so far ----

SaleCondition DayCount(int maxCount) {
    return Level(fmt::format("fewer than {} today", maxCount),
                 [=](const SaleContext& context) { return context.sale->TodayCount() < maxCount; });
}

// The lambda keeps the view and not a copy of the text, so the id must outlive the condition, as a
// constant does. The same goes for the other counts below. A sale that the game lacks counts as 0,
// and so passes for a maximum above 0.
SaleCondition MaxTotalCount(std::string_view saleId, int maxCount) {
    return Level(fmt::format("{} came fewer than {} times", saleId, maxCount),
                 [=](const SaleContext&) { return TotalCount(saleId) < maxCount; });
}

SaleCondition MinTotalCount(std::string_view saleId, int minCount) {
    return Level(fmt::format("{} came {} or more times", saleId, minCount),
                 [=](const SaleContext&) { return TotalCount(saleId) >= minCount; });
}

SaleCondition SessionMaxCount(std::string_view saleId, int maxCount) {
    return Level(fmt::format("{} fewer than {} this session", saleId, maxCount),
                 [=](const SaleContext&) { return SessionCount(saleId) < maxCount; });
}

// Only the span is captured, so the array behind it must live as long as the condition. With a
// maximum of 2, counts of 1 and 0 pass, while 1 and 1 do not.
SaleCondition SessionMaxCountInSum(std::span<const std::string_view> saleIds, int maxCount) {
    return Level(fmt::format("fewer than {} of its kind this session", maxCount), [=](const SaleContext&) {
        int sum = 0;
        for (const std::string_view id : saleIds) sum += SessionCount(id);
        return sum < maxCount;
    });
}

SaleCondition SaleWasActivated(std::string_view saleId, std::int64_t inTime) {
    return Level(fmt::format("{} has just begun", saleId), [=](const SaleContext&) {
        const Sale* sale = AppManager::sales->GetSale(saleId);
        return sale && HasJustBegun(*sale, inTime);
    });
}

SaleCondition AnySaleWasActivated(std::int64_t inTime, std::string_view exceptId) {
    return Level("another sale has just begun", [=](const SaleContext& context) {
        return std::ranges::any_of(context.Manager->Get<GameSalesController>()->Sales(), [&](const Ref<Sale>& sale) {
            // Without the excepted id, a sale that asks about the others could be answered by its
            // own beginning.
            return sale->Id() != exceptId && HasJustBegun(*sale, inTime);
        });
    });
}

// ---- The player and the world ----

SaleCondition MinSessionIndex(int minNumber) {
    return Level(fmt::format("session {} or later", minNumber),
                 [=](const SaleContext&) { return AppManager::session->Index() >= minNumber; });
}

// Its text is the same as that of MinSessionIndex although the counter is another one, so a logged
// reason does not tell them apart.
SaleCondition MinSessionNumber(int minNumber) {
    return Level(fmt::format("session {} or later", minNumber),
                 [=](const SaleContext&) { return AppManager::profile->SessionNumber() >= minNumber; });
}

SaleCondition FeatureToggle(std::string_view featureName) {
    return Level(fmt::format("{} is on", featureName), [name = std::string(featureName)](const SaleContext&) {
        return AppManager::features->IsFeatureEnabled(name);
    });
}

SaleCondition GameAction(std::string action, std::string filter, int count) {
    return std::make_unique<SaleTriggerGameCondition>(GameCondition{std::move(action), std::move(filter), count});
}

SaleCondition DragonForceRequired(std::string mistName, int otherwise) {
    SaleCondition condition = Level("enough power for " + mistName, [=](const SaleContext& context) {
        // Looked up whenever it is asked, so the table in force at that moment decides.
        const FogConfig* fog = AppManager::fogOfWar->TryGetTerritory(mistName);
        return context.Manager->Get<LifeForceController>()->TotalForce() >= (fog ? fog->ForceRequired : otherwise);
    });
    // Set before the condition is handed out, because a composite copies the names of its children
    // when it is built.
    condition->named = {{GameEvent::mist_removed, mistName}};
    return condition;
}

SaleCondition MaxFreeHealedCells(float share) {
    return Level("little room is left", [=](const SaleContext& context) {
        const GameFieldContentController& field = *context.Manager->gameFieldController;
        const int open = field.UnlockedCellsLeft(false);
        // With no open cells it holds at once, which also avoids a division by zero. The cast
        // keeps the fraction: 5 empty cells of 50 give 0.1, where whole numbers would give 0.
        return open == 0 || static_cast<float>(field.EmptyCellCount()) / open <= share;
    });
}

SaleCondition ActiveEvent(std::string eventId) { return std::make_unique<SaleTriggerActiveEventCondition>(eventId); }

SaleCondition LocationEventIsActive() {
    return Level("the island's event is active", [](const SaleContext&) {
        const LiveEvent* event = AppManager::locationEventManager->CurrentEvent();
        return event && event->IsIn(EventStateId::Active);
    });
}

// ---- Occurrences ----

SaleCondition AllDragonsFellAsleep() {
    return Edge("all keepers fell asleep", [](GameManager& world, bool& isComplete) {
        return world.staminaController->AllFellAsleepEvent.Subscribe([&isComplete] { isComplete = true; });
    });
}

SaleCondition CurrencyRanLow(std::string currency) {
    return Edge(currency + " ran low", [=](GameManager&, bool& isComplete) {
        CurrencyStorage& purse = AppManager::currency->GetStorage(currency).SimpleRead();
        // A spending comes as a negative change. Paying 30 out of 50 leaves 20, and 20 < 30 holds;
        // paying 20 leaves 30 and does not. With |= a later change cannot take back what was
        // noted.
        return purse.ChangeAmountEvent.Subscribe(
            [&isComplete, &purse](int change) { isComplete |= change < 0 && purse.amount < -change; });
    });
}

SaleCondition MistOpened(std::string mistName, bool considerNextMists) {
    SaleCondition condition = Edge("a mist like " + mistName + " opened", [=](GameManager& world, bool& isComplete) {
        MistController& mists = *world.mistController;
        return mists.TerritoryOpenEvent.Subscribe([=, &mists, &isComplete](const MistGenerator& mist) {
            // The named mist's power is looked up when a mist opens. If that is 40, a mist of 40
            // or 55 fits and one of 30 does not. Without a power, only the name decides.
            const std::optional<int> power = considerNextMists ? mists.TryGetMistPower(mistName) : std::nullopt;
            isComplete = power ? mist.power >= *power : mist.name == mistName;
        });
    });
    condition->named = {{GameEvent::mist_removed, mistName}};
    return condition;
}

}  // namespace App::When
