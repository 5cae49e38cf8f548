#include "tests/player/skills/Beginner.h"

#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityDescription.h"
#include "game/data/StageUtils.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/quests/GameQuestController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/MergePlans.h"
#include "tests/player/Player.h"
#include "tests/player/skills/LevelBoard.h"
#include "tests/player/skills/LevelSkills.h"

using namespace Game;

namespace {

constexpr double mostIdleSeconds = 30;

// What the player sees of the board in one turn.
class FirstGlance {
public:
    explicit FirstGlance(Player& player) : player(player) {
        const auto hasDriftedAway = [](const GameEntity& thing) {
            return thing.description.fluffy && !thing.view->IsOnScreen();
        };
        for (GameEntity* thing : World().contentLayer->GetEntities())
            if (!World().gameFieldController->IsEntityLocked(*thing) && !player.HasFoundHidden(*thing) &&
                !hasDriftedAway(*thing))
                awake[thing->Type()].push_back(thing);
    }

    bool TakeWhatShines() const {
        return TapOne(1, [&](const GameEntity& thing) {
            const EntityDescription& kind = thing.description;
            if (kind.healSource > 0) return !mergesDew || awake.Find(thing.Type())->size() < 3;
            const TerritoryKey* landmark = thing.Get<TerritoryKey>();
            const bool isMoney = kind.currencySourceAmount > 0 && !(isHome && kind.mergeableInto && kind.level < 2);
            return isMoney || kind.rain || TryGetGoods(thing) || (landmark && landmark->ReadyToRevive());
        });
    }

    // With `only`, of this type.
    bool MergeThreeAlike(EntityType only = {}) const {
        for (const auto& [type, alike] : awake) {
            const EntityDescription& kind = alike.front()->description;
            if (!kind.mergeableInto || kind.flying || (kind.healSource > 0 && !mergesDew) || EndsTheLevel(kind) ||
                (only && type != only))
                continue;
            if (isHome) {
                if (DropLikeOnLike(alike)) return true;
                continue;
            }
            const std::vector<MergePlan> plans = PlanMerges(alike, 3);
            if (plans.empty()) continue;
            player.Wait(player.secondsOfThought);
            std::ranges::min(plans, {}, [](const MergePlan& plan) { return plan.moves.size(); }).CarryOut(player);
            return true;
        }
        return false;
    }

    bool SendAKeeper() const {
        return World().harvestController->FindWorker() && TapOne(2, [](const GameEntity& thing) {
                   const Harvestable* plant = thing.Get<Harvestable>();
                   return plant && plant->HasJobPlace();
               });
    }

    bool OpenAChest() const {
        return World().gameFieldController->HasEmptyCells() &&
               TapOne(1, [](const GameEntity& thing) { return TryGetGoods(thing); });
    }

    bool UseUpAnything() const {
        Entities useful;
        for (const auto& [type, alike] : awake)
            std::ranges::copy_if(alike, std::back_inserter(useful), [](const GameEntity* thing) {
                return thing->Get<HealSource>() || thing->Get<Currency>() || thing->Get<Rain>();
            });
        if (useful.empty()) return false;
        const GameEntity* chosen = useful[static_cast<std::size_t>(player.Whim() * useful.size())];
        return TapOne(1, [chosen](const GameEntity& thing) { return &thing == chosen; });
    }

    bool MergeTheGoalOn() const {
        const GameQuest* goal = GameQuestController::Current()->GetActiveQuest({"main", 0});
        return goal && MergeThreeAlike(goal->Preview());
    }

private:
    // The garden is large, so it notices three alike only near each other. It drops the others on the first.
    bool DropLikeOnLike(const Entities& alike) const {
        constexpr float sight = 5;
        for (const Ref<GameEntity> first : alike) {
            std::vector<Ref<GameEntity>> others;
            for (GameEntity* other : alike)
                if (other != first.Get() && glm::distance(first->Position(), other->Position()) < sight)
                    others.emplace_back(other);
            if (others.size() < 2) continue;
            player.Wait(secondsOfThought);
            for (const Ref<GameEntity>& other : others) {
                if (!first || !other || !player.Drag(*other, first->GetCell())) break;
                player.WaitForTheBoard();
            }
            return true;
        }
        return false;
    }

    // Who keeps the goal for last does so as long as a star is open and it still finds something to do.
    bool EndsTheLevel(const EntityDescription& kind) const {
        if (!player.Memory<LevelWish>().wantsStars || player.SecondsIdle() > mostIdleSeconds) return false;
        bool isGoal = false, isStarOpen = false;
        for (const GameQuest* quest : GameQuestController::Current()->GetActiveQuests())
            if (quest->Chain() != "main") isStarOpen |= !quest->IsComplete();
            else isGoal = quest->Preview() == kind.mergeableInto->GetPreview();
        return isGoal && isStarOpen;
    }

    bool TapOne(int times, const std::function<bool(const GameEntity&)>& isWorthIt) const {
        Entities worthy;
        for (const auto& [type, alike] : awake)
            std::ranges::copy_if(alike, std::back_inserter(worthy), [&](auto* thing) { return isWorthIt(*thing); });
        if (worthy.empty()) return false;
        const Ref<GameEntity> thing = worthy[isHome ? static_cast<std::size_t>(player.Whim() * worthy.size()) : 0];
        player.Wait(secondsOfThought);
        if (thing && player.Tap(*thing, times)) player.WaitForTheBoard();
        return true;
    }

    Player& player;
    const bool isHome = StageUtils::IsGarden();
    const double secondsOfThought = isHome ? player.secondsOfThought / 2 : player.secondsOfThought;
    const bool mergesDew = player.Memory<Beginner>().habit != Beginner::TapsDew;
    OrderedMap<EntityType, Entities> awake;
};

}  // namespace

void MakeBeginner(Player& player, Beginner::Habit habit) {
    player.Memory<Beginner>() = {true, habit};
    player.secondsOfThought = 4;
    player.secondsOfDrag = 0.7;
}

bool ActAsBeginner(Player& player) {
    if (player.Memory<Beginner>().habit == Beginner::OnlyFollowsTheHand) return false;
    const FirstGlance glance(player);
    const float whim = player.Whim();
    const bool isHome = StageUtils::IsGarden();
    const bool takes = whim < (isHome ? 0.4f : 0.5f), harvests = isHome && whim > 0.6f;
    if (player.Memory<Beginner>().habit == Beginner::Wastes)
        return glance.OpenAChest() || (takes && glance.UseUpAnything()) || glance.MergeTheGoalOn() ||
               glance.MergeThreeAlike() || glance.UseUpAnything() || glance.SendAKeeper();
    return (takes && glance.TakeWhatShines()) || (harvests && glance.SendAKeeper()) || glance.MergeThreeAlike() ||
           glance.TakeWhatShines() || glance.SendAKeeper();
}
