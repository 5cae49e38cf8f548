#include <ranges>

#include "engine/input/TouchInput.h"
#include "game/camera/CameraController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/StageUtils.h"
#include "game/land/MistController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/views/marks/ArrowPointersController.h"

namespace Game {

// While all that the latest job points at lies beyond the screen, a hand pulls the land, as the player would to bring
// the nearest of it there. It comes when the land has rested for a moment, but to those who know how to drag it only
// after they have touched nothing for long. It goes as soon as the land moves, and when nobody follows it for a while.
class LandHand : public EffectsController {
public:
    void OnWorldUpdate() override {
        constexpr double beginnersRest = 4, rest = 20, patience = 8;  // seconds
        const CameraController* camera = StageUtils::CurrentCamera();
        if (!camera) return;
        GameEntity* thing = camera->IsLocked() ? nullptr : FindBeyondScreen();
        if (thing) goal = thing;
        const Rect view = camera->GetWorldSpaceBounds();
        const bool moves = std::exchange(lastView, view.Center()) != view.Center();
        const bool isBeginner = !CameraController::PlayerKnowsHowToDrag();
        const double now = clocks.game.value;
        if (moves || (isBeginner ? !thing : TouchInput::Current().IsFingerDown())) restsSince = now;
        const bool isDue = thing && now - restsSince >= (isBeginner ? beginnersRest : rest);
        if (!isDue) ends = now + patience;
        if (isDue && !hand) hand = Take<ArrowPointer>("Arrow_pull_land");
        if (hand) hand->SetWanted(isDue && now < ends);
        if (hand && isDue) Pull(InputTools::WayTo(*thing), view);
    }

private:
    // A mist that is ready calls by itself, with a hand or with a button at the edge of the screen, and one that lifts
    // is worth watching.
    bool IsMistCalling() const {
        const MistController* mists = manager->mistController;
        return mists && mists->Find([mists](const MistGenerator& mist) {
            return mist.IsReadyToAutoOpen() || (mist.opened && mists->IsMisted(mist.entity->GetCell()));
        });
    }

    // The nearest thing that the latest job points at, if no arrow is seen. It chases nothing that drifts. Until that
    // is in reach it remains the goal, or the land would go back and forth between two that lie far apart.
    GameEntity* FindBeyondScreen() const {
        const ArrowPointersController& pointers = *manager->arrowsController;
        const bool isBusy = manager->Get<PickController>()->hand.thing || manager->dragController->Target();
        if (isBusy || IsMistCalling()) return nullptr;
        for (const ArrowJob& job : pointers.Jobs() | std::views::reverse) {
            Entities beyond;
            for (const auto& [thing, arrow] : job.arrows) {
                const bool isWanted = thing->view && thing->view->Visible() && !thing->description.fluffy;
                if (!isWanted || pointers.IsInVain(*thing, job.task.type)) continue;
                if (!InputTools::IsInReach(*thing)) beyond.push_back(thing);
                else if (pointers.ghostsPoint.Composed() || !arrow->isHand) return nullptr;
            }
            const auto distance = [](const GameEntity* thing) { return InputTools::WayTo(*thing).length; };
            if (beyond.empty()) continue;
            const bool isGoalBeyond = std::ranges::count(beyond, goal.Get()) > 0;
            return isGoalBeyond ? goal.Get() : std::ranges::min(beyond, {}, distance);
        }
        return nullptr;
    }

    void Pull(const InputTools::WayOnScreen& there, const Rect& view) const {
        constexpr float pull = 0.7f, wordsAboveMiddle = 0.25f;  // where the hand does not come
        const Vector2 edge = there.way / there.length, tip = view.Center() + edge * InputTools::freeOfButtons;
        hand->tip->SetPosition({tip, 0});
        hand->Slide(-edge * pull);
        if (hand->view->IsActive()) manager->Get<PickController>()->hand = {.tip = tip, .way = -edge * pull};
        hand->words->SetPosition({view.Center() + Vector2(0, view.Size().y * wordsAboveMiddle), 0});
    }

    Ref<GameEntity> goal;
    Ref<ArrowPointer> hand;           // made when it is first needed
    Vector2 lastView{};               // the middle of the screen
    double restsSince = 0, ends = 0;  // by the game's clock
};
WORLD_CONTROLLER(LandHand)

}  // namespace Game
