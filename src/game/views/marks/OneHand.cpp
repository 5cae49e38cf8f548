#include <ranges>

#include "engine/animation/ClipPlayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/MergeMoves.h"

namespace Game {

// Of all the hands over things, the player sees only one: that of the latest job that has one to follow. For a merge it
// brings a thing to its like.
class OneHand : public BaseGameController {
public:
    void OnWorldUpdate() override {
        const ArrowPointersController& pointers = *manager->arrowsController;
        ArrowPointer* hand = nullptr;
        const auto choose = [&](const Arrows& arrows, GameArrowType gesture) {
            if (!hand && !pointers.HandsRest()) hand = FindHand(arrows, gesture);
            for (const auto& [thing, arrow] : arrows)
                if (arrow->isHand) arrow->SetWanted(arrow.Get() == hand);
        };
        for (const ArrowJob& job : pointers.Jobs() | std::views::reverse) choose(job.arrows, job.task.type);
        choose(pointers.SingleArrows(), GameArrowType::tap);
        auto& shown = manager->Get<PickController>()->hand;
        shown = {};
        if (hand && hand->view->IsActive()) shown = {hand->Root().Target(), hand->tip->Position()};
    }

private:
    // Of these arrows, the one whose hand the player could follow.
    ArrowPointer* FindHand(const Arrows& arrows, GameArrowType gesture) const {
        const ArrowPointersController& pointers = *manager->arrowsController;
        const bool isMerge = pointers.GetMaxEntitiesForTooltipArrows(gesture) > 1;
        if (isMerge) return FindMergingHand(arrows, gesture == GameArrowType::merge5);
        for (const auto& [thing, arrow] : arrows)
            if (arrow->isHand && InputTools::IsInReach(*thing) && !pointers.IsInVain(*thing, gesture))
                return arrow.Get();
        return nullptr;
    }

    static ArrowPointer* FindMergingHand(const Arrows& arrows, bool fiveAtOnce) {
        Entities seen;
        for (const auto& [thing, arrow] : arrows)
            if (thing->view && thing->view->Visible()) seen.push_back(thing);
        const auto [thing, way] = NextMoveToMerge(seen, fiveAtOnce);
        if (!thing) return nullptr;
        constexpr float followed = 4;  // world units that the eye follows at the clip's own pace
        ArrowPointer* hand = arrows.Find(thing)->Get();
        if (auto* clips = hand->view->Get<ClipPlayer>())
            clips->speed = std::clamp(followed / glm::length(way), 0.4f, 1.f);
        hand->Slide(way);
        return hand;
    }
};
WORLD_CONTROLLER(OneHand)

}  // namespace Game
