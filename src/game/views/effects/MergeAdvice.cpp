#include "framework/collections/ListExtender.h"
#include "game/camera/FarLanding.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/data/EntityDescription.h"
#include "game/data/MergeRules.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "game/touch/PickController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/GameLabels.h"

namespace Game {
namespace {

// Tells why things that the player has put together do not merge, or not all of them.
class MergeAdvice : public BaseGameController {
public:
    void Prepare() override {
        untilDisposed += manager->dragController->DragCompleteEvent.Subscribe([this](GameEntity& dropped) {
            const EntityDescription& kind = dropped.description;
            if (kind.mergeableInto) return;
            if (!kind.rainApplicable && LiesNearItsLike(dropped, 0)) Say(GameLabel::mergesNoFurther, dropped);
            if (kind.rainApplicable && LiesNearItsLike(dropped, 1)) Say(GameLabel::needsRain, dropped);
        });
        // Ghosts hide while something is dragged, as soon as this has been called.
        untilDisposed += manager->dragController->DragStartEvent.Subscribe(
            [this](const GameEntity& dragged) { isLed = IsMergeShown(dragged); });
    }

    // The merge controller makes its drag handler when it is prepared, which is after this one.
    void Activate() override {
        BaseGameController::Activate();
        whileActive +=
            manager->mergeController->DragHandler().CompleteEvent.Subscribe([this](const MergeCombination& landed) {
                if (landed.inAir) return;
                if (landed.mergeAvailable && !landed.mergeAllowed) {
                    if (!RulesFor(landed).CanBeMerged(landed.Count()) && timesToldOfFives++ < mostTimesTold)
                        Say(GameLabel::onlyFives, *landed.target);
                } else if (!isLed) {
                    if (landed.mergeAllowed) TellWhoIsLeftOut(landed);
                    else StartRoutine(TellWhoIsMissing(landed.target));
                }
            });
    }

private:
    // Who follows a hand or a ghost is on the right way: for five it lays them corner to corner. A hint may be over
    // since the finger came down.
    bool IsMergeShown(const GameEntity& dragged) const {
        const ArrowPointersController& arrows = *manager->arrowsController;
        const ArrowJob* job = arrows.JobOn(dragged);
        const bool asksForTap = job && arrows.GetMaxEntitiesForTooltipArrows(job->task.type) == 1;
        const bool isGhostShown = job && arrows.ghostsPoint.Composed();
        return !asksForTap && (isGhostShown || manager->Get<PickController>()->WasShown(dragged));
    }

    void Say(GameLabel label, GameEntity& entity) const {
        manager->Get<GameEntityLabelsController>()->ShowLabel(label, entity);
    }

    // As the player's settings have them.
    const MergeRules& RulesFor(const MergeCombination& group) const {
        return *manager->mergeController->TryGetMergeRules(group.target->Type());
    }

    static Cells AreaOf(const GameEntity& entity) {
        return LayerInteractionController::GetAreaInField(entity).GetCells();
    }

    // Also across a corner. At a distance of 0 they share a cell.
    static bool AreWithin(int distance, const Cells& some, const Cells& others) {
        return std::ranges::any_of(some, [&](Cell one) {
            return std::ranges::any_of(others, [&](Cell other) {
                return std::max(std::abs(one.x - other.x), std::abs(one.y - other.y)) <= distance;
            });
        });
    }

    bool LiesNearItsLike(const GameEntity& entity, int distance) const {
        return std::ranges::any_of(layer->GetEntities(entity.Type()), [&](const GameEntity* other) {
            return other != &entity && AreWithin(distance, AreaOf(entity), AreaOf(*other));
        });
    }

    // With one more at a corner, three may have been meant as five. But they have merged, so once in a visit is enough.
    void TellWhoIsLeftOut(const MergeCombination& group) {
        if (timesToldOfCorners > 0) return;
        const MergeRules& rules = *group.target->Get<Mergeable>()->mergeRules;
        const Entities others = SeenWith(group, 0);
        const int seen = group.Count() + static_cast<int>(others.size());
        if (rules.CheckCombination(group.Count()).bonus > 0 || rules.CheckCombination(seen).bonus == 0) return;
        ++timesToldOfCorners;
        Say(GameLabel::onlyCorners, *others.front());
    }

    // What the drop has pushed aside may merge with them yet, and who carries the next one knows what is missing. Who
    // reads that there is no room should not bring more.
    Routine TellWhoIsMissing(Ref<GameEntity> dropped) {
        bool hasRoom = true;
        const Subscription hearing = FarLanding::LandedFarEvent.Subscribe([&](Cell, GameEntity&) { hasRoom = false; });
        co_await GameYield::WaitFor(1);
        if (!hasRoom || !dropped || manager->mergeController->IsEntityBusy(*dropped) ||
            manager->dragController->Target())
            co_return;
        const std::optional<MergeCombination> group = manager->mergeController->TryCreateCombination(*dropped);
        if (!group || group->mergeAvailable) co_return;
        if (TellOfOthers(*group, 0, GameLabel::onlyCorners, timesToldOfCorners) || group->Count() < 2) co_return;
        TellOfOthers(*group, 1, GameLabel::tooFarApart, timesToldOfGaps);
    }

    bool TellOfOthers(const MergeCombination& group, int gap, GameLabel label, int& timesTold) const {
        const Entities others = SeenWith(group, gap);
        const int seen = group.Count() + static_cast<int>(others.size());
        if (!RulesFor(group).CanBeMerged(seen)) return false;
        if (timesTold++ < mostTimesTold) Say(label, *others.front());
        return true;
    }

    // Others of the type that seem to belong to the group, the nearest first: from one to the next there are at most so
    // many cells between, also across a corner.
    Entities SeenWith(const MergeCombination& group, int gap) const {
        Cells cells = group.MergeArea();
        Entities others;
        for (std::size_t next = 0; next < cells.size(); ++next) {
            const Cells from{cells[next]};
            for (GameEntity* other : layer->GetEntities(group.target->Type())) {
                if (Orvalib::Contains(group.items, other) || Orvalib::Contains(others, other)) continue;
                if (!fieldController->HasCell(other->GetCell()) || manager->mistController->IsEntityBusy(*other))
                    continue;
                const Cells area = AreaOf(*other);
                if (!AreWithin(gap + 1, from, area)) continue;
                others.push_back(other);
                std::ranges::copy(area, std::back_inserter(cells));
            }
        }
        return others;
    }

    bool isLed = false;                      // who drags something, or did last
    static constexpr int mostTimesTold = 3;  // in a visit: some keep their things apart on purpose
    int timesToldOfCorners = 0, timesToldOfGaps = 0, timesToldOfFives = 0;
};

}  // namespace

WORLD_CONTROLLER(MergeAdvice)

}  // namespace Game
