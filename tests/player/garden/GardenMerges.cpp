// What the player merges in the garden: five wherever it can, and three only for a reason.

#include "engine/data/StableSort.h"
#include "game/actions/GameEvent.h"
#include "game/data/EntityFactory.h"
#include "game/data/MergeRules.h"
#include "game/merge/MergeController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/garden/Garden.h"

using namespace Game;
using Stock = Garden::Stock;

namespace {

constexpr int enoughKeepers = 8;  // with fewer, hands count for more than power

// ---- Whether ----

// The power that merging all eggs and keepers would add now, by threes where five are not there.
int PowerInReach(const Garden& garden) {
    int gain = 0;
    for (const auto [type, stock] : garden.stocks) {
        const EntityDescription* next = Garden::NextOf(*stock.kind);
        if (!next || !Garden::IsKeeper(*next)) continue;
        const MergeSplit split = stock.kind->mergeRules->CheckCombination(std::ssize(stock.free));
        gain += split.drop * next->mistRemoveForce - split.used * stock.kind->mistRemoveForce;
    }
    return gain;
}

bool WouldLiftMist(const Garden& garden) {
    return garden.PowerLacking() > 0 && PowerInReach(garden) >= garden.PowerLacking();
}

bool AreThreeEnough(const Garden& garden, const EntityDescription& kind) {
    const EntityDescription& next = *Garden::NextOf(kind);
    if (garden.IsGoalInReach(kind)) return true;
    if (Garden::IsKeeper(kind)) return WouldLiftMist(garden);
    if (Garden::IsEgg(kind)) return garden.keepers < enoughKeepers || Garden::IsNew(next) || WouldLiftMist(garden);
    if (kind.restPlaceBedsCount > 0) return false;
    const bool bringsWork =
        !kind.harvestable && garden.Asked(GameEvent::harvest, next) && !garden.Count(next.entityType);
    return Garden::IsNew(next) || bringsWork || garden.Asked(GameEvent::merge, kind) || garden.IsCramped() ||
           (garden.IsTight() && kind.level < 3);
}

// Keepers harvest small plants without end, and big ones only as they ripen.
bool IsLastEndlessSource(const Garden& garden, const Stock& stock, int size) {
    const EntityDescription& kind = *stock.kind;
    if (!kind.harvestableFormula || Garden::NextOf(kind)->harvestableFormula || std::ssize(stock.free) > size)
        return false;
    const bool givesDew = Garden::KindOf(garden.YieldOf(kind).front()).healSource > 0;
    const bool isInUse = givesDew ? garden.isThirsty : garden.Asked(GameEvent::harvest, kind) > 0;
    const auto isOtherSource = [&](const EntityDescription& other) {
        return other.chainType == kind.chainType && other.harvestableFormula && &other != &kind;
    };
    return isInUse && !garden.IsGoalInReach(kind) && garden.Free(isOtherSource).empty();
}

bool ShouldStay(const Garden& garden, const Stock& stock, int size) {
    return garden.Asked(GameEvent::collect, *stock.kind) || IsLastEndlessSource(garden, stock, size);
}

// ---- Where ----

// The dry ones that have open ground beside them.
Cells Shores(const Garden& garden, const Stock& stock) {
    Cells places;
    for (const GameEntity* sleeper : stock.dry)
        for (const Cell side : {Cell{1, 0, 0}, Cell{0, 1, 0}, Cell{-1, 0, 0}, Cell{0, -1, 0}})
            if (garden.field.IsCellOpen(sleeper->GetCell() + side)) {
                places.push_back(sleeper->GetCell());
                break;
            }
    return places;
}

// Where most of them are near each other.
Cell Crowd(const Entities& things) {
    const auto company = [&](const GameEntity* one) {
        float sum = 0;
        for (const GameEntity* other : things)
            sum += 1 / (1 + glm::distance(Vector2(one->GetCell()), Vector2(other->GetCell())));
        return sum;
    };
    return std::ranges::max(things, {}, company)->GetCell();
}

// Eight would merge as five and three.
int WorthOf(const MergePlan& plan, const EntityDescription& kind, int size) {
    const bool wastes = size == 5 && plan.members.size() % 5 >= 3 && (Garden::IsEgg(kind) || kind.level >= 2);
    const int fives = std::ssize(plan.members) / 5;
    return 4 * fives + 3 * plan.wakes + 3 * plan.deadWakes - std::ssize(plan.moves) - 2 * plan.pushes - 20 * wastes;
}

std::optional<MergePlan> BestPlan(const Garden& garden, const Stock& stock, int size, const Cells& places) {
    Entities all = stock.free;
    all.insert(all.end(), stock.dry.begin(), stock.dry.end());
    Entities hidden = stock.free;
    std::erase_if(hidden, [&](const GameEntity* thing) { return !garden.player.HasFoundHidden(*thing); });
    std::optional<MergePlan> best;
    for (const Cell place : places)
        for (MergePlan& plan : PlanMergesNear(all, size, place, hidden))
            if (!best || WorthOf(plan, *stock.kind, size) > WorthOf(*best, *stock.kind, size)) best = std::move(plan);
    return best;
}

std::optional<MergePlan> Plan(const Garden& garden, const Stock& stock) {
    const EntityDescription& kind = *stock.kind;
    const Cells shores = Shores(garden, stock);
    Cells places = shores;
    places.push_back(Crowd(stock.free));
    places.push_back(stock.free[static_cast<std::size_t>(garden.player.Whim() * stock.free.size())]->GetCell());
    if (!ShouldStay(garden, stock, 5))
        if (std::optional<MergePlan> five = BestPlan(garden, stock, 5, places)) return five;
    if (ShouldStay(garden, stock, 3) || stock.free.size() >= 5) return {};
    if (AreThreeEnough(garden, kind)) return BestPlan(garden, stock, 3, places);

    // Dew would wake ordinary dry ground in time, so that is worth only small things.
    std::optional<MergePlan> three = BestPlan(garden, stock, 3, shores);
    const bool isCheap = !Garden::IsEgg(kind) && kind.level < 2;
    return three && (three->deadWakes > 0 || (three->wakes > 0 && isCheap)) ? three : std::nullopt;
}

bool CarryOut(Player& player, const MergePlan& plan) {
    bool hasMerged = false;
    const Subscription watching = World().mergeController->MergeBeginEvent.Subscribe([&](auto&) { hasMerged = true; });
    return plan.CarryOut(player, 0.5) && hasMerged;
}

// ---- What first ----

bool MayMerge(const Garden& garden, const Stock& stock) {
    const EntityDescription& kind = *stock.kind;
    if (!kind.mergeableInto || kind.flying || stock.free.empty() || stock.free.size() + stock.dry.size() < 3)
        return false;
    return stock.free.size() >= 5 || !stock.dry.empty() || AreThreeEnough(garden, kind);
}

float Urgency(const Garden& garden, const Stock& stock) {
    const EntityDescription& kind = *stock.kind;
    return 100 * Garden::IsEgg(kind) + 40 * Garden::IsNew(*Garden::NextOf(kind)) + 20 * !stock.dry.empty() +
           10 * garden.Need(kind) + 3 * kind.level + stock.free.size();
}

}  // namespace

bool MergeThings(Garden& garden) {
    std::vector<std::pair<float, const Stock*>> choices;
    for (const auto [type, stock] : garden.stocks)
        if (MayMerge(garden, stock)) choices.emplace_back(Urgency(garden, stock), &stock);
    StableSortBy(choices, [](const auto& choice) { return -choice.first; });

    for (const auto& [urgency, stock] : choices) {
        // One more of them is a reason to think again.
        const std::string what = fmt::format("merging {} {}", stock->free.size(), stock->kind->entityType);
        if (garden.IsPutOff(what)) continue;
        const std::optional<MergePlan> plan = Plan(garden, *stock);
        if (!plan) garden.PutOff(what, 40);
        else if (garden.Try(what, [&] { return CarryOut(garden.player, *plan); }, 8)) return true;
    }
    return false;
}

const EntityDescription* KeepersToMerge(const Garden& garden) {
    for (const auto [type, stock] : garden.stocks) {
        const EntityDescription& kind = *stock.kind;
        if (!Garden::IsKeeper(kind) || !kind.mergeableInto || stock.free.size() < 3) continue;
        const bool isLeftWithEnough = garden.keepers - 3 >= enoughKeepers / 2;
        if ((stock.free.size() >= 5 && isLeftWithEnough) || AreThreeEnough(garden, kind)) return &kind;
    }
    return nullptr;
}
