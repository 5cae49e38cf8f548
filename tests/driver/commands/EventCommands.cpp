/*
 * Looks at live events and pushes them forward: prints their states, meets the conditions for a
 * start, sets festival points and buys prizes. The handlers work on the application's managers
 * directly and do not start a stage themselves.
 */
#include "app/AppManager.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/EventExperienceManager.h"
#include "scenarios/GameScenarioManager.h"
#include "tests/driver/Driver.h"

using namespace App;

namespace {

void PrintEvents(Driver& driver, const Arguments& arguments) {
    // Indexed by the number of the state, so the order here must follow that numbering, from 0 for
    // Inactive to 6 for Pause.
    constexpr const char* states[] = {"Inactive", "Announcement",    "Active", "Finishing",
                                      "Finished", "StartTimeIsOver", "Pause"};
    for (const auto& event : AppManager::events->GetEventInfos()) {
        // Without a word the fallback is the event's own id, which equals itself, so no event is
        // skipped.
        if (arguments.Get(0, event->GetId()) != event->GetId()) continue;
        const std::optional<int> state = event->GetCurrentState();
        driver.Print("{} {}", event->GetId(), state ? states[*state] : "waits");
    }
}

void Qualify(Driver& driver, const Arguments& arguments) {
    LiveEvent& event = AppManager::events->GetInfo(arguments.Get(0));
    AppManager::scenarios->SetFlag(GameStaticFlag::DragonBookTutorialComplete);
    event.SetStartConditionsSuccessful();
    // An event without a state compares as less than Inactive, so the wait goes on through that as
    // well as through Inactive itself.
    driver.WaitUntil("the event's start", [&] { return event.GetCurrentState() > EventStateId::Inactive; });
}

void Points(Driver& driver, const Arguments& arguments) {
    const std::string id = arguments.Get(0);
    // A second word sets the points and prints nothing; without it they are only read.
    if (arguments.words.size() > 1) AppManager::eventExperience->SetExperience(id, arguments.Get<float>(1));
    else
        driver.Print("{} points, stage {}", AppManager::eventExperience->GetExperience(id),
                     AppManager::battlePass->GetCurrentStage(id));
}

void BuyPrize(Driver&, const Arguments& arguments) {
    LocationEventShopRewardsManager& shop = *AppManager::locationEventShopRewardsManager;
    const auto* prize = shop.TryGetProductConfig(arguments.Get(0), arguments.Get<int>(1));
    // The prize is looked up first, as the purchase needs its config and a wrong event or number
    // has none.
    if (!prize) throw DataError("there is no such prize");
    shop.TryBuyReward(*prize);
}

const DriverCommands commands{
    {"event-state [EVENT]", "prints the states of the live events", PrintEvents},
    {"event-qualify EVENT", "counts the player as ready for a live event; it needs a backend to begin", Qualify},
    {"event-points EVENT [POINTS]", "prints the points and the stage of a festival, or sets the points", Points},
    {"event-prize EVENT NUMBER", "buys a prize of an island's shop", BuyPrize},
};

}  // namespace
