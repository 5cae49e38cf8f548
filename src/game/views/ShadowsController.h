#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// Keeps each view's shadow on the ground under its entity, however the entity flies and its view jumps. Over the edge
// of a land in the sky there is none.
class ShadowsController : public BaseGameController {
public:
    void Prepare() override;
    void OnLateUpdate() override;

private:
    void Add(ViewComponent& component);
    void Follow(ViewComponent& component);
    void Place(const ViewComponent& component) const;
    void ShowOverGround(const ViewComponent& component) const;

    std::vector<Ref<ViewComponent>> following;  // those that rose, sank or were animated in this frame
};

}  // namespace Game
