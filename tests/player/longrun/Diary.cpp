/*
 * Keeps the record of a long run and judges it. The record is loaded from JSON, filled from the
 * running game by the Note methods, and written back so that the next run of the program goes on
 * with it. Most findings pass through firstDays, where NoteNews stores the day on which a thing
 * was first seen. LastStep, LastDayWithNews, LineOf and PrintVerdict work out progress and
 * standstill from those days alone, without asking the game. NoteGarden needs a loaded garden,
 * while NoteProfile reads the managers that live outside it.
 */
#include "tests/player/longrun/Diary.h"

#include <fmt/format.h>

#include <set>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/data/Json.h"
#include "engine/device/Files.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "game/core/GameWorldState.h"
#include "game/data/EntityFactory.h"
#include "game/designs/LevelFactory.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/GameQuestManager.h"
#include "sales/SalesManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/longrun/Visit.h"
#include "wiki/KnownEntitiesController.h"

using namespace App;
using namespace Game;

namespace {

// Serves as the id of a quest chain and also as a prefix: LastStep matches it against keys such as
// "garden_1/3", and StandingWish against the ids of wishes.
constexpr const char* storyChain = "garden_1";
constexpr const char* land = "land";
// Indexed by the number of an event's state, so the order must follow EventStateId. The diary
// stores the words themselves and compares them later, so after a change of wording an older diary
// no longer matches.
constexpr const char* stateNames[] = {"waits", "announced", "runs", "ends", "ended", "missed", "paused"};

// The aims of the game's design.
constexpr int mostDaysOfWish = 7, mostDaysWithFullPurse = 10;
constexpr double mostWishesMetAtOnce = 0.2;
// Power comes in leaps, with each great keeper, so games of the same pace differ by a week. In 16 of them the last mist
// lifted between day 20 and day 31.
constexpr int earliestLastMist = 20, latestLastMist = 32;
constexpr int judgedDays = 60, leastDaysWithNews = 52;
constexpr int leastEvents = 2;

// For how many days in a row the story or the land may stand still, whatever else is new. In the first days people
// decide whether they stay. Later the land is meant to stand for four days at most. Power comes in leaps, so a game may
// need three more.
struct Patience {
    // `what` opens the printed sentence, and `chain` is the prefix that LastStep looks for.
    const char *what, *chain;
    int lastDay, mostDays;
    int mostOfShortVisits;  // 0: not judged, for their power grows as slowly as they play
};
// A limit counts the days without a step between two steps. With a limit of 1, steps on days 2 and
// 4 pass, as only day 3 is empty, while steps on days 2 and 5 miss it.
constexpr Patience patience[] = {
    {"in the first 9 days, the story", storyChain, 9, 1, 2},
    {"in the first 9 days, the land", land, 9, 2, 3},
    {"until it ends, the story", storyChain, INT_MAX, 2, 4},
    {"until the last mist, the land", land, INT_MAX, 7, 0},
};

using Judge = std::function<void(bool met, const std::string& text)>;

// Walks through the days and measures for each how long ago the chain's last step was, then judges
// the longest gap. With steps on days 1, 2 and 5, day 4 gives the longest gap of 2 days.
void JudgePace(const Diary& diary, const Judge& judge, bool hasShortVisits) {
    for (const auto& [what, chain, lastDay, mostDays, mostOfShortVisits] : patience) {
        const int most = hasShortVisits ? mostOfShortVisits : mostDays;
        if (most == 0) continue;
        int longest = 0, until = 0;
        // The walk ends at the chain's last step, for a finished chain is meant to stand. A chain
        // that stops halfway is not caught here but by the checks in PrintVerdict that the story
        // and the mists are complete.
        for (int day = 1; day <= std::min(lastDay, diary.LastStep(chain, diary.Day())); ++day) {
            // Before the first step LastStep gives 0, so a chain that begins on day 3 has already
            // stood for 2 days on day 2.
            const int days = day - diary.LastStep(chain, day);
            if (days > longest) std::tie(longest, until) = std::pair(days, day);
        }
        judge(longest <= most,
              fmt::format("{} never stands still for more than {} days: {}, up to day {}", what, most, longest, until));
    }
}

// Wishes that stayed too long are listed for visits of any length, but they count as a miss only
// when the visits are of the usual length.
void JudgeWishes(const Diary& diary, const Judge& judge, bool hasUsualVisits) {
    int metAtOnce = 0;
    std::vector<std::string> longWishes;
    for (const auto [id, wish] : diary.wishes) {
        metAtOnce += wish.wasTrue;
        // A wish seen from day 3 to day 10 has stayed 7 days and passes; one seen until day 11
        // goes on the list.
        const int days = wish.lastDay - wish.firstDay;
        if (days > mostDaysOfWish) longWishes.push_back(fmt::format("{} for {} from day {}", id, days, wish.firstDay));
    }
    judge(longWishes.empty() || !hasUsualVisits,
          fmt::format("no wish stays on the list for more than {} days of usual visits: {}", mostDaysOfWish,
                      longWishes.empty() ? "none" : fmt::to_string(fmt::join(longWishes, ", "))));
    // The limit is a share of all wishes: of 40 wishes, 8 may be true when they appear. Without
    // wishes it compares 0 with 0 and is met.
    judge(metAtOnce <= mostWishesMetAtOnce * diary.wishes.Count(),
          fmt::format("at most {:.0f} % of the wishes are true when they appear: {} of {}", 100 * mostWishesMetAtOnce,
                      metAtOnce, diary.wishes.Count()));
}

}  // namespace

// A folder without the file gives the default diary, which stands at visit 0 of day 1.
Diary Diary::Read(const std::filesystem::path& dataFolder) {
    Diary diary;
    if (exists(dataFolder / fileName)) ReadJson(diary, ReadFile(dataFolder / fileName), fileName);
    return diary;
}

void Diary::Write(const std::filesystem::path& dataFolder) const { WriteFile(dataFolder / fileName, WriteJson(*this)); }

// Raising `visits` moves both the day and the seed: from 2 to 3 visits, Day() goes from 1 to 2.
// The other two figures belong to a single visit and must start again at zero.
void Diary::EndVisit() {
    ++visits;
    restarts = 0;
    secondsPlayed = 0;
}

// ---- Looking at the game ----

void Diary::NoteNews(const std::string& what) {
    // Only the first sighting counts. Overwriting the day would make old things look new and hide
    // every standstill.
    if (!firstDays.Contains(what)) firstDays[what] = Day();
}

// Notes every step up to the one reached, so steps that were passed between two looks are not
// lost. If step 1 is known and 3 is reached, steps 2 and 3 both get today's date.
void Diary::NoteSteps(std::string_view what, int reached) {
    for (int step = 1; step <= reached; ++step) NoteNews(fmt::format("{}/{}", what, step));
}

// Call it only while the garden is the active world, since the power and the mists are read from
// that world.
void Diary::NoteGarden() {
    power = World().Get<LifeForceController>()->TotalForce();

    // The diary keeps these figures between runs, so they are counted afresh each time instead of
    // added up.
    mists = {};
    for (const MistGenerator* mist : World().mistController->GetItems()) {
        if (mist->opened) NoteNews(mist->name);
        // A premium mist is news when it lifts, but it stays out of the count, so the land can be
        // complete without it.
        if (mist->premium) continue;
        ++mists.total;
        mists.done += mist->opened;
    }
    NoteSteps(land, mists.done);
    // 0 means that the last mist has not lifted. The check keeps later looks from moving the day.
    if (mists.IsComplete() && lastMistDay == 0) lastMistDay = Day();

    // The progress of the chains is taken from a saved state: the controller writes into an empty
    // one, and the counts are read from there.
    GameWorldState saved;
    GameQuestController::Current()->SaveInto(saved);
    quests = {};
    for (const GameQuestChain& chain : AppManager::questManager->GetGardenQuests()) {
        // A chain without an entry in the saved state has no progress yet and counts as 0 steps
        // done.
        const QuestChainState* state = saved.quests.progress.Find(chain.id);
        const Count count{state ? state->chainProgress : 0, chain.Length()};
        NoteSteps(chain.id, count.done);
        quests = {quests.done + count.done, quests.total + count.total};
        if (chain.id == storyChain) story = count;
    }
}

void Diary::NoteWishes() {
    for (const GameQuest* quest : GameQuestController::Current()->GetActiveQuests()) {
        // The text is part of the key, so a new wish at the same place gets its own entry and its
        // own first day.
        const std::string id = fmt::format("{} {}", quest->UID().ToString(), quest->data.desc_override);
        // Whether the wish was already true is read at the first sighting only. A later look could
        // see it fulfilled by the player's own work.
        if (!wishes.Contains(id)) wishes[id] = {.firstDay = Day(), .wasTrue = quest->IsComplete()};
        wishes[id].lastDay = Day();
    }
}

// Takes in what can be read outside the garden too: known things, won levels, purses, events and,
// for a player who pays, purchases.
void Diary::NoteProfile() {
    for (const auto [type, description] : EntityFactory::Current().Descriptions())
        if (KnownEntitiesController::ShouldTrack(type) && !AppManager::knownEntitiesController->IsUnknown(description))
            NoteNews(type.ToString());

    levels = {};
    for (const GameLevelConfig* level : ResourcesProvider::LevelFactory->GetLevels()) {
        ++levels.total;
        if (AppManager::profile->GetLevelWinsCount(level->id) == 0) continue;
        ++levels.done;
        NoteNews(level->id);
    }

    for (const auto [id, config] : AppManager::currency->configs) {
        purse[id] = AppManager::currency->GetAmount(id);
        // This must come before the next line, which counts the days since the purse last had
        // room. A purse with room on day 4 that is still full on day 6 gives 2; one with room
        // today gives 0.
        if (AppManager::currency->GetStorage(id).SimpleRead().AmountToFillUp() > 0) lastDaysWithRoom[id] = Day();
        longestFull[id] = std::max(longestFull[id], Day() - lastDaysWithRoom[id]);
    }
    // The events come first because NotePurchases goes through the noted events to find their
    // premium passes.
    NoteEvents();
    if (purchases.pays) NotePurchases();
}

// Builds the lists anew from what is on sale now, so a thing bought since the last look drops out
// of them.
void Diary::NotePurchases() {
    const PurchaseManager& catalogue = *AppManager::purchaseManager;
    unbought.clear();
    for (const MarketProduct* product : AppManager::marketManager->GetAllProducts())
        if (product->price.currency == CurrencyType::RealMoney && !purchases.bought.Contains(product->Id()))
            unbought.push_back(product->Id());
    for (const auto [id, event] : events)
        if (AppManager::battlePass->IsEventSupported(id) && !AppManager::battlePass->IsEventPremium(id))
            unbought.push_back(AppManager::battlePass->GetPremiumProductId(id));
    offersMissing.clear();
    // A sale that has not been bought goes to one of two lists: to `unbought` if its count is
    // above zero, otherwise to `offersMissing`, which PrintVerdict prints without judging it.
    for (const auto& sale : AppManager::sales->Sales())
        if (!purchases.bought.Contains(sale->Id()))
            (sale->State().totalCount > 0 ? unbought : offersMissing).emplace_back(sale->Id());

    // Adds up the gems of all subscriptions over their full term. One with 100 gems at once, 10 a
    // day for 30 days and 50 at the end promises 450.
    subscriptionGemsPromised = 0;
    const auto gemsOf = [](const std::string& id) { return SubscriptionsManager::GetAggregatedReward({id}).Gems(); };
    for (const MarketProduct* product : catalogue.GetAllSubscriptions()) {
        // The result is used without a check, so every subscription in the catalogue needs a
        // configuration.
        const SubscriptionConfig& terms = *AppManager::subscriptions->TryGetSubscriptionConfig(product->Id());
        subscriptionGemsPromised +=
            gemsOf(terms.instantFirstReward) + terms.days * gemsOf(terms.everyDayReward) + gemsOf(terms.endReward);
    }
}

void Diary::NoteEvents() {
    for (const auto& event : AppManager::events->GetEventInfos()) {
        const std::string& id = event->GetId();
        // Makes an entry even for an event that has not begun. Its state stays empty until one is
        // read, and LineOf leaves such an event out.
        LiveEvent& noted = events[id];
        if (event->IsPausedIn(EventStateId::Inactive)) continue;
        if (const std::optional<int> state = event->GetCurrentState()) noted.state = stateNames[*state];
        if (event->IsIn(EventStateId::Announcement) || event->IsIn(EventStateId::Active))
            NoteNews(id + "/" + noted.state);
        // Progress is read only while the event is active or finishing. Afterwards the last
        // figures stay in the diary, where PrintVerdict needs them to tell whether a finished
        // event was played.
        if (!event->IsIn(EventStateId::Active) && !event->IsIn(EventStateId::Finishing)) continue;

        const LocationEventShopRewardsManager& shop = *AppManager::locationEventShopRewardsManager;
        noted.progress =
            AppManager::locationEventManager->IsSupported(id)
                ? Count{shop.GetProductsBoughtAmount(id), shop.GetProductsTotalAmount(id)}
                : Count{AppManager::battlePass->GetCurrentStage(id), AppManager::battlePass->GetMaxStage(id)};
        NoteSteps(id, noted.progress.done);
    }
}

// ---- Telling ----

bool Diary::IsAllPlayed() const {
    // One event in any other state is enough to say no. If no event has been noted, the story and
    // the mists alone decide.
    for (const auto [id, event] : events)
        if (event.state != stateNames[EventStateId::Finished]) return false;
    return story.IsComplete() && mists.IsComplete();
}

std::string Diary::StandingWish() const {
    std::string last;
    int firstDay = 0;
    // The loop overwrites its result, so the last story wish in the map's order remains.
    for (const auto [id, wish] : wishes)
        if (id.starts_with(storyChain)) std::tie(last, firstDay) = std::tie(id, wish.firstDay);
    // A wish from day 5 is reported from day 13 on, when it has stood for 8 days.
    const bool stands = !story.IsComplete() && Day() - firstDay > mostDaysOfWish;
    return stands ? fmt::format("{}, since day {}", last, firstDay) : "";
}

int Diary::LastDayWithNews() const {
    int last = 0;
    for (const auto [what, day] : firstDays) last = std::max(last, day);
    return last;
}

// Gives 0 when the chain has no step up to that day. The limit by day lets JudgePace look back at
// any past day as it was then.
int Diary::LastStep(std::string_view chain, int day) const {
    int last = 0;
    for (const auto [what, first] : firstDays)
        if (first <= day && what.starts_with(chain)) last = std::max(last, first);
    return last;
}

// Only the standstill and the news depend on `day`. The other figures are the latest ones noted,
// so the line is right for the running day.
std::string Diary::LineOf(int day) const {
    std::string line = fmt::format(
        "day {:2}  power {:3}  mists {:2}/{}  story {:2}/{}  quests {:3}/{}  levels {:2}/{} ", day, power, mists.done,
        mists.total, story.done, story.total, quests.done, quests.total, levels.done, levels.total);
    const int stillDays = day - LastStep(storyChain, day);
    if (stillDays > 0 && !story.IsComplete()) line += fmt::format(" stands {} ", stillDays);
    for (const auto [currency, amount] : purse)
        if (amount > 0 || !currency.starts_with(EventsManager::CURRENCY_PREFIX))
            line += fmt::format(" {} {:<4} +{:<4}", currency, amount,
                                earnedToday.Contains(currency) ? *earnedToday.Find(currency) : 0);
    for (const auto [id, event] : events)
        if (!event.state.empty() && event.state != stateNames[EventStateId::Inactive])
            line += fmt::format(" {} {} {}/{} ", id, event.state, event.progress.done, event.progress.total);

    constexpr std::size_t mostNamed = 5;
    std::vector<std::string> news;
    for (const auto [what, first] : firstDays)
        if (first == day) news.push_back(what);
    // The number is taken before the list is cut to five names, so the line still tells how many
    // things were new.
    const std::size_t count = news.size();
    news.resize(std::min(count, mostNamed));
    return line + (count == 0
                       ? " nothing new"
                       : fmt::format(" {} new: {}{}", count, fmt::join(news, " "), count > mostNamed ? " ..." : ""));
}

// Every aim is printed even after a miss, and the result is true only if none was missed.
bool Diary::PrintVerdict(double visitMinutes) const {
    const double usualMinutes = VisitPlan{}.minutes;
    // Only the exact default length counts as usual. Longer visits are not usual either, yet
    // JudgePace treats them like usual ones, since only shorter visits get the looser limits.
    const bool hasUsualVisits = visitMinutes == usualMinutes;
    bool allMet = true;
    const auto judge = [&](bool met, const std::string& text) {
        fmt::print("{:8}{}\n", met ? "ok" : "MISSED", text);
        allMet &= met;
    };
    judge(faults.empty(), fmt::format("never stuck, no error logged, nothing lost: {} faults", faults.size()));
    judge(story.IsComplete(), fmt::format("every story quest is done: {} of {}", story.done, story.total));
    judge(events.Count() >= leastEvents, fmt::format("at least {} events are held: {}", leastEvents, events.Count()));
    for (const auto [id, event] : events)
        judge(event.state == stateNames[EventStateId::Finished] && event.progress.done > 0,
              fmt::format("{} is played to its end: {}, with {} of {}", id, event.state, event.progress.done,
                          event.progress.total));

    if (purchases.pays) {
        judge(unbought.empty(),
              fmt::format("{} purchases have brought what they promised; not bought: {}", purchases.bought.Count(),
                          unbought.empty() ? "nothing" : fmt::to_string(fmt::join(unbought, " "))));
        if (!offersMissing.empty()) fmt::print("{:8}never offered: {}\n", "", fmt::join(offersMissing, " "));
        // A day without the backend is not paid, and a kill may take back an instalment that was counted.
        judge(
            purchases.subscriptionGems > 0 && (hasAccidents || purchases.subscriptionGems == subscriptionGemsPromised),
            fmt::format("the subscription has paid {} of {} gems", purchases.subscriptionGems,
                        subscriptionGemsPromised));
    }
    if (hasAccidents) {
        // The text must be the very key under which the accident was counted. Without such an
        // entry the pointer is null and the aim is missed.
        const int* compared = accidents.Find("worlds compared after a kill");
        judge(compared && *compared > 0, "worlds were compared after kills");
    }
    const bool isPaceJudged = !purchases.pays && !hasAccidents;
    // When the pace is not judged, or the visits are not of the usual length, the last mist only
    // has to lift, on whatever day.
    if (isPaceJudged && hasUsualVisits)
        judge(lastMistDay >= earliestLastMist && lastMistDay <= latestLastMist,
              fmt::format("the last mist lifts between day {} and day {}: {}", earliestLastMist, latestLastMist,
                          lastMistDay ? fmt::format("day {}", lastMistDay) : "not yet"));
    else judge(mists.IsComplete(), fmt::format("the last mist has lifted: day {}", lastMistDay));
    if (!isPaceJudged) return allMet;

    // A set, so that a day with many new things counts once.
    std::set<int> daysWithNews;
    for (const auto [what, day] : firstDays)
        if (day <= judgedDays) daysWithNews.insert(day);
    judge(std::ssize(daysWithNews) >= leastDaysWithNews,
          fmt::format("at least {} of the first {} days bring something new: {}", leastDaysWithNews, judgedDays,
                      daysWithNews.size()));

    JudgePace(*this, judge, visitMinutes < usualMinutes);
    JudgeWishes(*this, judge, hasUsualVisits);
    // A purse that was full for 9 days passes, and one with 10 misses. Energy is left out.
    for (const auto [currency, days] : longestFull)
        if (currency != "Energy")
            judge(days < mostDaysWithFullPurse,
                  fmt::format("no purse stays full for {} days: {} {}", mostDaysWithFullPurse, currency, days));
    return allMet;
}

void Diary::PrintAccidents() const {
    std::vector<std::string> counts;
    for (const auto [kind, count] : accidents) counts.push_back(fmt::format("{} {}", count, kind));
    if (hasAccidents) fmt::print("Accidents: {}\n", fmt::join(counts, ", "));
}
