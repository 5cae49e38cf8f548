// How the player thinks in a level: every possible deed gets a worth, and it does the best one.

#include "tests/player/skills/LevelBoard.h"

#include "game/actions/GameEventHandler.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/data/MergeRules.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/quests/GameQuestController.h"
#include "game/touch/UserInteractionController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/Player.h"
#include "tests/player/skills/Beginner.h"
#include "tests/player/skills/LevelSkills.h"

using namespace Game;

namespace {

// Lies far above the usual sums in WorthOf. Its negative is a veto: OfferMerges drops such plans
// before any whim is added.
constexpr float winning = 1000;
// A type that no quest wants weighs 0, so these also serve as a test for being wanted.
constexpr float mainWeight = 2, sideWeight = 1;

const EntityDescription& Describe(EntityType type) { return *EntityFactory::Current().GetEntityDescription(type); }

// When things were last put together for nothing, by type and place: a thing that would part others from their like is
// moved away again at once.
struct VainMerges {
    // The key joins the type with the cell of the last move, as in "Type 4:7". Old entries stay
    // but stop counting after a minute.
    OrderedMap<std::string, RealMoment> triedAt;
};

// Empty for the last of a chain. OfferMerges turns such kinds away before WorthOf compares the
// result with `goal`, which is empty too when no main quest sets it.
EntityType NextOf(const EntityDescription& kind) {
    return kind.mergeableInto ? kind.mergeableInto->GetPreview() : EntityType();
}

// What the player sees of the board and wants of it, in one turn.
class Thinker {
public:
    // The order matters: AddWish counts what lies in `things`, and ChooseThirstyCell reads the
    // weights and wished cells that AddWish leaves. All of it is a snapshot, so a Thinker serves
    // for a single turn.
    Thinker(Player& player, const LevelWish& wish, float patience) : player(player), wish(wish), patience(patience) {
        for (GameEntity* thing : World().contentLayer->GetEntities()) things[thing->Type()].push_back(thing);
        for (const GameQuest* quest : GameQuestController::Current()->GetActiveQuests())
            if (!quest->IsComplete()) AddWish(*quest);
        ChooseThirstyCell();
    }

    // Any three that can be brought together, or any tap.
    bool ActWithoutLooking() {
        const Entities awake =
            World().contentLayer->GetEntities([&](const GameEntity& thing) { return !field.IsEntityLocked(thing); });
        if (awake.empty()) return false;
        GameEntity& thing = *awake[static_cast<std::size_t>(player.Whim() * awake.size())];
        const EntityDescription& kind = thing.description;
        // Taps whatever cannot merge or flies, and three in ten of the rest. The others are merged
        // by the smallest rule, at a plan picked by whim with no regard to quests.
        if (!kind.mergeableInto || kind.flying || player.Whim() < 0.3f) return TapAndWatch(thing);
        const std::vector<MergePlan> plans = PlanMerges(things[thing.Type()], kind.mergeRules->Rules().front().size);
        return !plans.empty() && plans[static_cast<std::size_t>(player.Whim() * plans.size())].CarryOut(player);
    }

    // First gathers offers from the whole board, then tries them from best to worst until one
    // succeeds. Locked and busy things get no taps, but may still be part of a merge plan.
    bool Act() {
        for (const auto [type, alike] : things) {
            OfferMerges(Describe(type), alike);
            for (GameEntity* thing : alike)
                if (!field.IsEntityLocked(*thing) && !World().storehouseController->IsEntityBusy(*thing))
                    OfferTaps(*thing);
        }
        // Waiting is worth more than a poor deed, but less and less so.
        const float waiting = 4 - 50 * (1 - patience);
        // The bar in `waiting` is 4 at full patience, -21 at half and -46 at none, so deeds that
        // were too poor at first become acceptable as the player idles.
        std::ranges::sort(deeds, std::greater(), &Deed::worth);
        if (deeds.empty() || deeds.front().worth <= waiting) return false;
        player.Wait(player.secondsOfThought);
        // Taken after the pause for thought. If a deed fails but the clock has moved, the board
        // may have changed and the other deeds rest on an old view, so the turn ends there as if
        // something was done.
        const double began = clocks.real.value;
        for (const Deed& deed : deeds)
            if (deed.worth > waiting && (deed.act() || clocks.real.value != began)) return true;
        return false;
    }

private:
    struct Deed {
        float worth;
        std::function<bool()> act;
    };

    // The whim adds less than 4, enough to vary the choice between near equals but not to overturn
    // a clear lead.
    void Offer(float worth, std::function<bool()> act) { deeds.push_back({worth + 4 * player.Whim(), std::move(act)}); }

    // ---- Wishes ----

    void AddWish(const GameQuest& quest) {
        const std::string& action = quest.data.action;
        const bool isMain = quest.Chain() == "main";
        // While a side quest is open, the merge that would finish the main goal is vetoed in
        // WorthOf. At half patience the veto falls, so a side quest that cannot be done does not
        // block the level.
        holdsBack |= !isMain && wish.wantsStars && patience > 0.5f;
        if (GameEvent::Find(action)->filter == GameAction::Filter::Cells && isMain)
            wishedCells = TryParseCellFilter(quest.data.filter).value_or(Cells());
        if (GameEvent::Find(action)->filter != GameAction::Filter::Entities || quest.data.filter.empty()) return;

        const EntityFilter filter = quest.CreateFilter();
        const EntityType wished = filter.GetPreview();
        // A quest for taps gives no weights and no goal; its filter is matched against things and
        // their goods later.
        if (action == GameEvent::tap) return toTap.push_back(filter);
        if (action.find("harvest") != action.npos) toHarvest.push_back(filter);
        // The wished type and all below it in its chain gain weight, since they can be merged up
        // to it. The maximum keeps a main weight from being lowered by a side quest that shares
        // the chain.
        if (const GameEntityChain* chain = EntityFactory::Current().TryGetChain(wished))
            for (const EntityDescription* kind : chain->entities)
                if (kind->level <= Describe(wished).level)
                    weights[kind->entityType] = std::max(WeightOf(kind->entityType), isMain ? mainWeight : sideWeight);
        if (!isMain) return;

        const int left = quest.data.count - quest.Progress();
        // A quest for merging names what goes in, so its goal is what comes out. If 2 merges are
        // left and 2 results already lie there, `goalCount` becomes 4. A collect quest needs its
        // full count at once, a harvest just one plant.
        goal = action == GameEvent::merge ? NextOf(Describe(wished)) : wished;
        if (action == GameEvent::collect) goalCount = quest.data.count;
        else if (action.find("harvest") != action.npos) goalCount = 1;
        else goalCount = left + CountOf(goal);
        // For other actions the goal things must remain on the board, so OfferMerges will not
        // merge them on.
        keepsGoal = action != GameEvent::get && action != GameEvent::merge;
    }

    float WeightOf(EntityType type) const { return weights.Contains(type) ? *weights.Find(type) : 0; }
    int CountOf(EntityType type) const { return things.Contains(type) ? std::ssize(*things.Find(type)) : 0; }
    static bool Matches(const std::vector<EntityFilter>& filters, const GameEntity& thing) {
        return std::ranges::any_of(filters, [&](const EntityFilter& filter) { return filter.CheckEntity(thing); });
    }

    // How many of this type the board could give, merged in the best way, after `spent` of one type became `made`.
    int Potential(EntityType type, EntityType changed = {}, int spent = 0, int made = 0) const {
        const GameEntityChain* chain = EntityFactory::Current().TryGetChain(type);
        if (!chain) return CountOf(type);
        // Walks the chain upwards and carries the yield of each kind into the next. If five of the
        // lowest give two and one of the next lies there already, that next kind counts three.
        int carried = 0;
        for (const EntityDescription* kind : chain->entities) {
            const bool isChanged = kind->entityType == changed;
            const int count = CountOf(kind->entityType) + carried - (isChanged ? spent : 0);
            if (kind->entityType == type) return count;
            // `made` joins the carry here because the products of a merge belong to the next kind,
            // while `spent` was taken from this one.
            carried = kind->mergeRules->CheckCombination(count).drop + (isChanged ? made : 0);
        }
        return 0;
    }

    // The board holds enough for the goal, and would not after this.
    bool Ruins(EntityType type, int spent, int made) const {
        // Without a goal, or when the board falls short already, nothing can be ruined and the
        // answer is false.
        return goal && Potential(goal) >= goalCount && Potential(goal, type, spent, made) < goalCount;
    }

    // Heal flies to the nearest dry cells, so it is let go as near as can be to what the player wants woken most.
    void ChooseThirstyCell() {
        const Cells room = field.GetEmptyCells();
        float best = -FLT_MAX;
        for (const Cell cell : field.DryCells()) {
            const CellTerrainModel& ground = *World().terrainLayer->GetCell(cell);
            if (ground.superDry || ground.isDecorative) continue;
            // 20 is both the cap on the distance and its value when no cell is empty.
            float distance = 20;
            for (const Cell empty : room) distance = std::min(distance, Distance(cell, empty));
            // A wished cell at distance 1 with 10 heal left gets 20 - 2 - 1 = 17, a plain one in
            // the same place -3.
            float worth = std::ranges::count(wishedCells, cell) * 20.f - 2 * distance - 0.1f * ground.HealLeft();
            // Any sleeper adds 1. One of main weight and level 2 adds 1 + 3 * 2 * 2 = 13.
            for (const GameEntity* sleeper : field.In(cell))
                worth += 1 + 3 * WeightOf(sleeper->Type()) * (1 + 0.5f * sleeper->Level());
            // The exchange raises `best` and hands back its old value for the comparison, so of
            // equal cells the first stays chosen.
            if (worth > std::exchange(best, std::max(best, worth))) thirsty = cell;
        }
    }

    static float Distance(Cell a, Cell b) { return glm::distance(Vector2(a), Vector2(b)); }

    // ---- Merging ----

    void OfferMerges(const EntityDescription& kind, const Entities& alike) {
        if (!kind.mergeableInto || (kind.entityType == goal && keepsGoal) || kind.category == EntityCategory::Creature)
            return;
        if (kind.flying) return OfferMergeInAir(kind, alike);
        // Plans for all rule sizes compete here and just the best is offered, so each kind on the
        // ground yields one merge at most.
        std::optional<MergePlan> best;
        float bestWorth = -FLT_MAX;
        for (const MergeRules::Rule& rule : kind.mergeRules->Rules())
            for (MergePlan& plan : PlanMerges(alike, rule.size))
                if (const float worth = WorthOf(kind, plan); worth > bestWorth && !WasVain(kind, plan)) {
                    bestWorth = worth;
                    best = std::move(plan);
                }
        // The deed runs after this method has returned, so the plan is copied. `kind` may stay a
        // reference, as it refers to the factory's description and not to a local.
        if (best && bestWorth > -winning) Offer(bestWorth, [this, &kind, plan = *best] { return Merge(kind, plan); });
    }

    static std::string NameOf(const EntityDescription& kind, const MergePlan& plan) {
        const Cell root = plan.moves.back().to;
        return fmt::format("{} {}:{}", kind.entityType, root.x, root.y);
    }

    bool WasVain(const EntityDescription& kind, const MergePlan& plan) const {
        constexpr double secondsRemembered = 60;
        const RealMoment* moment = player.Memory<VainMerges>().triedAt.Find(NameOf(kind, plan));
        return moment && clocks.real - *moment < secondsRemembered;
    }

    // Carrying out the moves does not prove a merge, hence the event. `watching` is declared after
    // `hasMerged` and so is destroyed before the flag its callback writes to.
    bool Merge(const EntityDescription& kind, const MergePlan& plan) {
        bool hasMerged = false;
        const Subscription watching =
            World().mergeController->MergeBeginEvent.Subscribe([&](auto&) { hasMerged = true; });
        const bool isDone = plan.CarryOut(player);
        // Noted only when the moves were made and no merge began. WasVain then bars this type from
        // this cell for 60 seconds.
        if (isDone && !hasMerged) player.Memory<VainMerges>().triedAt[NameOf(kind, plan)] = clocks.real;
        return isDone;
    }

    float WorthOf(const EntityDescription& kind, const MergePlan& plan) const {
        const EntityType type = kind.entityType, next = NextOf(kind);
        const MergeSplit split = kind.mergeRules->CheckCombination(std::ssize(plan.members));
        const Cell root = plan.moves.back().to;
        // The two verdicts come before any sum: a merge that would put the goal out of reach is
        // vetoed, and one that completes it gets nearly 1000, less one per move so that the
        // shortest way wins.
        if (Ruins(type, split.used, split.drop)) return -winning;
        if (next == goal && CountOf(goal) + split.drop >= goalCount && !keepsGoal)
            return holdsBack ? -winning : winning - plan.moves.size();

        const int most = kind.mergeRules->Rules().back().size;
        // If the largest rule takes 5, then 5 or 10 used things are full and 3 are not.
        const bool isFull = split.used % most == 0;
        // Weight 2, level 3, one waking and three moves without pushes give 20 + 20 + 3 + 4 - 1.5
        // = 45.5, and 63.5 if the merge is full.
        float worth = 20 + 10 * WeightOf(type) + kind.level + 4 * (plan.wakes + plan.deadWakes);
        worth -= 0.5f * plan.moves.size() + plan.pushes;
        // The same merge, not full while five are in prospect, loses 26 + 24 + 6 and falls to
        // -10.5. That is under the bar until patience drops to about 0.7, so the player saves up
        // first. With two or fewer empty cells the penalty is dropped, as room matters more.
        if (isFull) worth += 18;
        else if (plan.deadWakes == 0 && WouldBeFive(type) && field.EmptyCellCount() > 2)
            worth -= 26 + 12 * WeightOf(type) + 2 * kind.level;
        // Favours a merge whose heal starts near the chosen dry cell: 10 more right at it, nothing
        // at distance 10, a loss beyond.
        if (kind.mergeableSpawnHealPower.max > 0 && thirsty) worth += 10 - Distance(root, *thirsty);
        if (kind.currencySourceAmount > 0 && WeightOf(type) == 0) worth -= 12;
        // Goods still inside a member make the merge less welcome, so that tapping them out first,
        // at 36 or 46 in OfferTaps, usually wins.
        if (std::ranges::any_of(plan.members, [](GameEntity* member) { return TryGetGoods(*member); }))
            worth -= WeightOf(type) > 0 ? 20 : 45;
        // This would use up the last of a type whose harvest is worth clearly more than that of
        // its successor.
        if (WeightOf(type) == 0 && CountOf(type) == split.used &&
            WorthOfHarvest(kind) > WorthOfHarvest(Describe(next)) + 10)
            worth -= 60;
        // Things that are to stand together must not merge on.
        if (next == goal && keepsGoal && !KeepsApart(root)) worth -= 60;
        return worth;
    }

    // With what the board holds, or with what it must still bring for the goal.
    bool WouldBeFive(EntityType type) const {
        // The second case covers a main type with four or more there while the goal is still out
        // of reach: more must come anyway, so it pays to wait for the fifth.
        return Potential(type) >= 5 ||
               (WeightOf(type) == mainWeight && Potential(goal) < goalCount && CountOf(type) > 3);
    }

    // A limit of 1.5 takes in the diagonal neighbours, at about 1.41, but not a cell two steps
    // away.
    bool KeepsApart(Cell root) const {
        const Entities goals = World().contentLayer->GetEntities(goal);
        return std::ranges::none_of(goals,
                                    [&](const GameEntity* other) { return Distance(other->GetCell(), root) < 1.5f; });
    }

    // Over an empty cell, where a cloud has nothing to rain on.
    void OfferMergeInAir(const EntityDescription& kind, const Entities& alike) {
        const int size = kind.mergeRules->Rules().front().size;
        if (std::ssize(alike) < size || WeightOf(kind.entityType) == 0 || kind.entityType == goal ||
            !field.HasEmptyCells())
            return;
        const Cells room = field.GetEmptyCells();
        const Cell meeting = room[static_cast<std::size_t>(player.Whim() * room.size())];
        // One may hide another, so each gets its turn to be the first.
        for (std::size_t first = 0; first < alike.size(); ++first) {
            MergePlan plan;
            // Wraps around the list: with four things and a size of 3, the last start takes things
            // 3, 0 and 1. All go to the same meeting cell.
            for (int next = 0; next < size; ++next)
                plan.moves.push_back({alike[(first + next) % alike.size()], meeting});
            Offer(60 + kind.level, [this, plan] { return plan.CarryOut(player); });
        }
    }

    // ---- Tapping ----

    // Dew is of use while something is dry, and everything else while a quest asks for it.
    bool IsOfUse(const IEntitySource& goods) const {
        return std::ranges::any_of(goods.FirstPackPreview(), [this](EntityType type) {
            const auto isAsked = [type](const EntityFilter& filter) { return filter.CheckEntityType(type); };
            return WeightOf(type) > 0 || (thirsty && Describe(type).healSource > 0) ||
                   std::ranges::any_of(toTap, isAsked);
        });
    }

    void OfferTaps(GameEntity& thing) {
        const EntityDescription& kind = thing.description;
        const float weight = WeightOf(thing.Type());
        const bool asked = Matches(toTap, thing);
        // Holds a Ref and tests it when run, because the pause for thought in Act lies between the
        // offer and the tap.
        const auto tap = [this, thing = Ref(&thing)] { return thing && TapAndWatch(*thing); };
        if (const IEntitySource* goods = TryGetGoods(thing)) {
            // Goods need room to land, hence more than one empty cell. A fluffy source is opened
            // only if something in its first pack is wanted.
            if (field.EmptyCellCount() > 1 && (!kind.fluffy || IsOfUse(*goods))) Offer(asked ? 46 : 36, tap);
        } else if (kind.rain) {
            if (weight == 0 && field.EmptyCellCount() > 1) Offer(30, tap);
        } else if (kind.healSource > 0) {
            OfferDew(thing, asked);
        } else if (kind.currencySourceAmount > 0) {
            // Currency that no quest wants stays on the board until a quest asks for the tap or
            // fewer than five cells are empty.
            if (weight == 0 && (asked || field.EmptyCellCount() < 5)) Offer(14, tap);
        } else if (kind.harvestable && field.EmptyCellCount() > 1 && CanBeHarvested(thing)) {
            // A plant whose product has main weight is worth 12 + 20 = 32. If the quest asks for
            // its harvest it gets 47, and as the goal itself 112.
            const float worth =
                WorthOfHarvest(kind) + (Matches(toHarvest, thing) ? (thing.Type() == goal ? 80 : 15) : 0);
            if (worth > 0) Offer(worth, [this, thing = Ref(&thing)] { return thing && player.Tap(*thing, 2); });
        }
    }

    void OfferDew(GameEntity& dew, bool asked) {
        const EntityType type = dew.Type();
        const bool isStar = type.ToString().starts_with("Star_");
        // Something the main goal still needs is not spent: neither while the goal is out of reach
        // nor when losing one would put it there.
        if (WeightOf(type) == mainWeight && (Potential(goal) < goalCount || Ruins(type, 1, 0))) return;
        // With nothing dry and no quest asking, it is used up only to make room, once four or
        // fewer cells are empty.
        if (!thirsty && !asked && field.EmptyCellCount() > 4) return;
        float worth = (isStar ? 32 : 16) + (asked ? 8 : -8 * WeightOf(type));
        // Two that may soon be three are better merged, so a plain one drops from 16 to 7.
        if (!isStar && CountOf(type) >= 2 && Potential(type) >= 3) worth -= 9;
        // Carrying takes time and may end the thing, so it is tested again before the tap.
        Offer(worth, [this, dew = Ref(&dew)] {
            if (dew) CarryTowardsThirst(*dew);
            return dew && !dew->destroyed && TapAndWatch(*dew);
        });
    }

    void CarryTowardsThirst(const GameEntity& dew) {
        if (!thirsty) return;
        for (const Cell cell : field.GetSortedEmptyCells(*thirsty).cells) {
            // The cells come sorted by nearness to the dry one, so once a cell gains less than
            // half a step the later ones gain no more, and the dew stays where it is.
            if (Distance(cell, *thirsty) + 0.5f > Distance(dew.GetCell(), *thirsty)) return;
            // Dropping it here would set off a merge in place of a tap, so the next nearest cell
            // is tried.
            if (dew.description.mergeRules->CanBeMerged(GroupSizeAt(dew, cell))) continue;
            if (player.Drag(dew, cell)) player.WaitForTheBoard();
            return;
        }
    }

    bool TapAndWatch(const GameEntity& thing) {
        if (!player.Tap(thing)) return false;
        player.WaitForTheBoard();
        return true;
    }

    // ---- Harvesting ----

    float WorthOfHarvest(const EntityDescription& kind) const {
        EntityTypeList goods =
            kind.harvestableFormula ? kind.harvestableFormula->GetAllPossibleProducts() : EntityTypeList();
        // Without a formula the first plant on the board stands for its kind. If none is there,
        // the goods stay empty and the worth is 0.
        if (const Entities* alike = things.Find(kind.entityType); alike && goods.empty())
            if (const Harvestable* plant = alike->front()->Get<Harvestable>(); plant && plant->source)
                goods = plant->source->FirstPackPreview();
        float worth = 0;
        for (const EntityType good : goods) {
            // The best product counts, not the sum: 22 for a side quest, 32 for the main one, 18
            // for heal while something is dry.
            if (WeightOf(good) > 0) worth = std::max(worth, 12 + 10 * WeightOf(good));
            // The type is validated first because Describe dereferences whatever the factory
            // returns.
            if (thirsty && EntityFactory::Current().ValidateType(good) && Describe(good).healSource > 0)
                worth = std::max(worth, 18.f);
        }
        return worth;
    }

    // Call it for harvestable things only, as OfferTaps does, since the component is used without
    // a test.
    static bool CanBeHarvested(const GameEntity& plant) {
        const auto isIdle = [](const GameEntity& keeper) {
            return !World().Get<UserInteractionController>()->IsEntityBusy(keeper);
        };
        return plant.Get<Harvestable>()->HasJobPlace() &&
               !World().harvestController->GetAvailableWorkers(isIdle, false).empty();
    }

    Player& player;
    const LevelWish& wish;
    const float patience;
    const GameFieldContentController& field = *World().gameFieldController;
    OrderedMap<EntityType, Entities> things;

    OrderedMap<EntityType, float> weights;  // of the types that lead to what a quest wants
    std::vector<EntityFilter> toTap, toHarvest;
    // Filled by a main quest alone and read by ChooseThirstyCell.
    Cells wishedCells;
    EntityType goal;         // of the main quest
    int goalCount = 0;       // how many of it must be there
    bool keepsGoal = false;  // they are of use only as long as they stand
    bool holdsBack = false;  // a side wish is still open
    // Empty when no dry cell qualifies; heal then loses its extra worth.
    std::optional<Cell> thirsty;

    std::vector<Deed> deeds;
};

}  // namespace

const IEntitySource* TryGetGoods(const GameEntity& thing) {
    if (thing.description.chainType == EntityChainId("PurpleStars")) return nullptr;
    // A source that is empty for a click does not end the search, as the tap may still have one.
    for (const EntityMessage message : {EntityMessage::click, EntityMessage::tap})
        if (const IEntitySource* source = World().Get<ExtractionController>()->TryGetEntitySource(thing, message);
            source && !source->IsEmpty())
            return source;
    return nullptr;
}

bool PlayLevelBoard(Player& player, const LevelWish& wish, float patience) {
    if (player.Memory<Beginner>().plays) return ActAsBeginner(player);
    // `haste` is the share of turns played blindly: at 0 it thinks every time, at 1 never.
    if (player.Whim() >= wish.haste) return Thinker(player, wish, patience).Act();
    player.Wait(player.secondsOfThought);  // before it looks, for things may go meanwhile
    return Thinker(player, wish, patience).ActWithoutLooking();
}
