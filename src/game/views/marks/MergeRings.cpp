#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "game/core/view/ViewComponent.h"
#include "game/touch/PickController.h"
#include "game/views/marks/ArrowPointersController.h"

namespace Game {

// On a full board a hand alone is hardly seen, and does not tell which things it means. So rings close around all that
// it wants merged, again and again, and the things hop. What the player takes up leaves its ring, so all go at once.
class MergeRings : public BaseGameController {
public:
    void OnWorldUpdate() override {
        const ArrowPointersController& pointers = *manager->arrowsController;
        const GameEntity* shown = manager->Get<PickController>()->hand.thing.Get();
        const ArrowJob* asked = shown ? pointers.JobOn(*shown) : nullptr;
        const bool isDue = asked && (asked->since > lastTime || clocks.engine.value >= lastTime + pause);
        if (isDue) lastTime = clocks.engine.value;
        for (const ArrowJob& job : pointers.Jobs())
            for (const auto& [thing, arrow] : job.arrows) {
                if (!arrow->ring || !thing->view) continue;
                arrow->ring->Object().SetActive(!pointers.HandsRest());
                if (isDue && &job == asked && thing->view->Visible()) Ring(*arrow, *thing->view);
            }
    }

private:
    static void Ring(const ArrowPointer& arrow, ViewComponent& thing) {
        constexpr float smallest = 72;  // units of the interface: the things of a full board are small from afar
        const Camera* camera = Camera::Main();
        const float unit = camera ? Screen::Current().PixelsPerInterfaceUnit() / camera->PixelsPerUnit() : 0;
        const Rect picture = thing.GetPicture();
        arrow.ring->Object().SetPosition({picture.Center(), 0});
        arrow.ring->Object().localScale = Vector3(std::max({picture.Size().x, picture.Size().y, smallest * unit}));
        arrow.ring->Play();
        thing.PlaySelectionAnimation();
    }

    static constexpr double pause = 3;  // seconds
    double lastTime = -pause;           // by the engine's clock
};
WORLD_CONTROLLER(MergeRings)

}  // namespace Game
