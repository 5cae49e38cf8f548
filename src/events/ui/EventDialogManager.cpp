#include <map>

#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "events/ui/EventDialog.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/land/money/CurrencyController.h"
#include "game/stage/GameStageController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/effects/FxController.h"
#include "ui/dialogs/DelayedDialogManager.h"

namespace App {
namespace {

// Whether a dialog that has waited still has something to say.
bool IsStillDue(const LiveEvent& event, EventDialogType type) {
    switch (type) {
    case EventDialogType::End: return event.IsIn(EventStateId::Finishing);
    case EventDialogType::Pause: return event.IsIn(EventStateId::Pause);
    case EventDialogType::Main: return event.IsIn(EventStateId::Active) && !event.IsOver();
    case EventDialogType::Announcement: return event.IsIn(EventStateId::Announcement) && !event.WasDialogShown(type);
    default: return !event.WasDialogShown(type) && !event.IsOver();
    }
}

template <class Fx>
void ShowGain(int amount, Vector3 position, const std::string& eventId) {
    Game::CustomFxController* effects = Game::GameManager::current->Get<Game::CustomFxController>();
    auto* fx = effects ? effects->CreateEventFx<Fx>(eventId) : nullptr;
    if (!fx) return;
    fx->SetCount(amount);
    fx->OnComplete([fx] { fx->RemoveToPool(); });
    fx->Play(position);
}

void ShowExperienceAnimation(float amount, std::optional<Game::Cell> cell, const std::string& eventId) {
    if (cell) ShowGain<Game::EventExperienceFx>(static_cast<int>(amount), Vector3(*cell), eventId);
}

void ShowCurrencyAnimation(const std::string& currency, Vector3 from, int amount) {
    const std::optional<std::string> eventId = AppManager::events->GetCurrencyEventId(currency);
    if (!eventId || amount < 1 || !Game::GameStageController::IsWorldActive()) return;
    ShowGain<Game::EventCurrencyFx>(amount, Game::GameManager::current->isometricWorld->GlobalToGrid(from), *eventId);
}

}  // namespace

// Shows what the live events ask for. A request is dropped while the same one still waits or shows, and all of them
// end when the world is left.
class EventDialogManager : public Orvalib::BaseAppModule {
public:
    Routine Init() override {
        for (const auto& event : AppManager::events->GetEventInfos())
            untilDestroyed += event->DialogRequestEvent.Subscribe(
                [this, event = event.get()](EventDialogType type, std::optional<float> delay) {
                    OnRequest(event, type, delay);
                });
        untilDestroyed += Game::GameStageController::WorldExitEvent.Subscribe([this](auto&) {
            for (auto& [request, routine] : requests) StopRoutine(routine);
        });
        untilDestroyed += AppManager::eventExperience->GainEvent.Subscribe(&ShowExperienceAnimation);
        untilDestroyed += Game::CurrencyController::CollectedEvent.Subscribe(&ShowCurrencyAnimation);
        return BaseAppModule::Init();
    }

private:
    void OnRequest(LiveEvent* event, EventDialogType type, std::optional<float> delay) {
        if (type == EventDialogType::Exchange || type == EventDialogType::Premium) throw std::out_of_range("type");
        // What the player opens need not open by itself any more.
        if (!delay) StopRoutine(requests[{event, type, true}]);
        RoutineRef& running = requests[{event, type, delay.has_value()}];
        if (!running) running = StartRoutine(Run(event, type, delay));
    }

    Routine Run(LiveEvent* event, EventDialogType type, std::optional<float> delay) {
        if (delay) {
            const Contribution expected = AppManager::delayedDialogs->isExpected.Hold(&delay, true);
            if (*delay > 0) co_await Seconds(*delay);
            // An event that was resumed just now may move on in its first step.
            do co_await NextFrame();
            while (!AppManager::delayedDialogs->IsQuiet());
            if (!IsStillDue(*event, type)) co_return;
        }
        // Of two events that end together, one tells its whole end before the other begins.
        Contribution turn;
        if (type == EventDialogType::End) {
            while (isEndShowing.Composed()) co_await NextFrame();
            turn = isEndShowing.Hold(event, true);
        }
        if (AppManager::locationEventManager->IsSupported(event->GetId()))
            co_await RunLocationEventDialogs(event, type);
        else if (AppManager::battlePass->IsEventSupported(event->GetId())) co_await RunBattlePassDialogs(event, type);
    }

    OwnerFlag isEndShowing;
    std::map<std::tuple<LiveEvent*, EventDialogType, bool>, RoutineRef> requests;  // the flag: it is offered
};

APP_MODULE(EventDialogManager, eventDialogs, events)

}  // namespace App
