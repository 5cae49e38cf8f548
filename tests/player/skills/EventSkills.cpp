// The festival's ladder, and the island: the boat, its board and its prizes.
#include "tests/player/skills/EventSkills.h"

#include "app/AppManager.h"
#include "events/EventSystems.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "events/pass/ui/BattlePassDialogs.h"
#include "tests/player/Holdings.h"
#include "tests/player/garden/Garden.h"
#include "tests/player/garden/GardenSkills.h"
#include "tests/player/skills/Errands.h"
#include "tests/player/skills/PaySkills.h"

using namespace App;

namespace {

using Prize = LocationEventShopProductConfig;

BattlePassManager& Pass() { return *AppManager::battlePass; }
LocationEventShopRewardsManager& Shop() { return *AppManager::locationEventShopRewardsManager; }

// The bundle of the dialog's asset serves as the event id, so one handler can work for the windows
// of several events.
const std::string& EventOf(const UI::BaseDialog& dialog) { return dialog.assetKey.bundleName; }

// The moment is stamped before the click, so a click that misses also costs 30 seconds. True means
// that the button was clicked, not that the window is up; the handlers in `dialogs` take over from
// there.
bool OpenWindow(Player& player, const LiveEvent& event) {
    return IsTimeFor(player, event.GetId(), 30) && player.Click("eventWidgets/" + event.GetId());
}

// World and profile are summed because a gift may be placed in one or owed by the other.
// TakeFromList needs no more than a rise in the sum.
int ThingsOwned() { return Holdings::OfWorld().SumOf("thing ") + Holdings::OfProfile().SumOf("owed "); }

// The sum is compared again before a further tap, so a tap that has already brought something is
// not followed by another that might take or buy twice.
void TakeFromList(Player& player, UI::BaseListScroller& list, int place, const std::string& path) {
    ScrollTo(player, list, place);
    const int before = ThingsOwned();
    // The second of two quick taps on a price may be a slip and pays nothing, the third does.
    for (int taps = player.isQuick ? 2 : 1; taps > 0 && ThingsOwned() <= before; --taps)
        if (!player.Click(path)) player.GiveUp(path + " cannot be reached");
    if (ThingsOwned() <= before) player.GiveUp(path + " has brought nothing");
}

// ---- The festival ----

bool LookAtLadder(Player& player) {
    // The first event that fits decides: while its 30 seconds run this answers false and does not
    // look at later events.
    if (!player.Memory<EventWish>().takesPart || !IsFreeInGarden()) return false;
    for (const auto& event : AppManager::events->GetEventInfos()) {
        const std::string& id = event->GetId();
        if (event->IsIn(EventStateId::Active) && Pass().IsEventSupported(id) && Pass().IsClaimableRewardExist(id))
            return OpenWindow(player, *event);
    }
    return false;
}

// Does one deed per call: a ticket, else the lowest stage that can be claimed, common card before
// premium, else it closes the window. Premium at stage 3 gives the path
// "stage3/premiumCard/content/claimButton".
void ClimbLadder(Player& player, UI::BaseDialog& dialog) {
    const std::string id = EventOf(dialog);
    if (!dialog.IsShown() || BuyTicket(player, id)) return;
    for (int stage = 0; stage <= Pass().GetMaxStage(id); ++stage)
        for (const bool premium : {false, true}) {
            if (!Pass().CanClaim(id, stage, premium)) continue;
            const char* card = premium ? "premiumCard" : "commonCard";
            return TakeFromList(player, *dynamic_cast<BattlePassProgressDialog&>(dialog).listScroller, stage,
                                fmt::format("stage{}/{}/content/claimButton", stage, card));
        }
    player.Click(dialog.closeButton->Object());
}

// ---- The island ----

struct Voyage {
    // Tells BuyPrizes that the window was opened from the garden in order to sail, not from the
    // island to spend.
    bool wantsToSail = false;
    RealMoment arrival;  // unset before it
};

// Once an arrival is noted this refuses for good, which limits the player to one voyage. An event
// without a product left in its shop is passed over.
bool GoToBoat(Player& player) {
    const EventWish& wish = player.Memory<EventWish>();
    Voyage& voyage = player.Memory<Voyage>();
    if (!wish.takesPart || voyage.arrival.IsSet() || clocks.real.value < wish.secondsBeforeSailing || !IsFreeInGarden())
        return false;
    for (const LiveEvent* event : AppManager::locationEventManager->GetEvents())
        if (event->IsIn(EventStateId::Active) && Shop().GetCheapestProduct(event->GetId()))
            return voyage.wantsToSail = OpenWindow(player, *event);
    return false;
}

bool PlayIsland(Player& player) {
    const EventWish& wish = player.Memory<EventWish>();
    if (!wish.takesPart || !IsPlayerIn(Game::GameLevelType::EventLocation)) return false;
    Voyage& voyage = player.Memory<Voyage>();
    // The first turn on the island starts the clock. Assigning the whole struct also clears
    // `wantsToSail`, so a later window here is closed after buying.
    if (!voyage.arrival.IsSet()) voyage = {.arrival = clocks.real};
    if (clocks.real - voyage.arrival < wish.secondsOnIsland) return TendBoard(player);

    const LiveEvent& event = *AppManager::locationEventManager->CurrentEvent();
    // With the default of 200 seconds it tends the board until then, afterwards spends its
    // currency and heads for the exit, and gives up past 320 seconds.
    if (Shop().IsEnoughCurrencyToBuyRewards(event.GetId()) && OpenWindow(player, event)) return true;
    if (clocks.real - voyage.arrival > wish.secondsOnIsland + 120) player.GiveUp("it cannot leave the island");
    return player.Click("exit/button");
}

void BuyPrizes(Player& player, UI::BaseDialog& dialog) {
    if (!dialog.IsShown()) return;
    // Buys one prize and returns with `wantsToSail` untouched, so the wish to sail outlasts any
    // number of purchases. The card is found by the address of its config, not by its id.
    if (const Prize* prize = Shop().GetCheapestProduct(EventOf(dialog)); prize && Shop().HaveEnoughCurrency(*prize)) {
        auto& cards = *Ref(dialog.Object().FirstInTree<UI::ListScroller<const Prize*>>());
        return TakeFromList(player, cards, cards.FindItem([&](const Prize* each) { return each == prize; }),
                            fmt::format("prize{}/buyButton", prize->id));
    }
    // The exchange clears the wish whether or not the click succeeds, so if the boat's button
    // fails the window is closed at once.
    if (!std::exchange(player.Memory<Voyage>().wantsToSail, false) || !player.Click("buttonView"))
        player.Click(dialog.closeButton->Object());
}

// The cast to a reference throws for a dialog of another class, so what `dialogs` lists with this
// handler must derive from EventDialog.
void ReadNotice(Player& player, UI::BaseDialog& dialog) {
    player.Click(dynamic_cast<EventDialog&>(dialog).button->Object());
}

const PlayerSkills skills{
    {PlayerSkill::Errand, LookAtLadder}, {PlayerSkill::Errand, GoToBoat}, {PlayerSkill::Board, PlayIsland}};

const PlayerSkills dialogs{
    {"BattlePassProgressDialog", ClimbLadder},       {"LocationEventProgressDialog", BuyPrizes},
    {"BattlePassAnnouncementDialog", ReadNotice},    {"BattlePassStartDialog", ReadNotice},
    {"BattlePassEndWarningDialog", ReadNotice},      {"BattlePassEndDialog", ReadNotice},
    {"LocationEventAnnouncementDialog", ReadNotice}, {"LocationEventInfoDialog", ReadNotice},
    {"LocationEventPauseDialog", ReadNotice},        {"LocationEventEndWarningDialog", ReadNotice},
    {"LocationEventEndDialog", ReadNotice},          {"LocationEventExchangeDialog", ReadNotice},
};

}  // namespace
