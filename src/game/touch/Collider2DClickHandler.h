#pragma once

#include "engine/core/Object.h"

namespace Game {

// Tells of taps on the Collider2D of its object, for what lies on the board but is no entity.
class Collider2DClickHandler : public Component {
public:
    Event<> OnClickEvent;
    Event<> OnDoubleClickEvent;  // also for a long tap
    Event<> OnLongTapEvent;      // before OnDoubleClickEvent

    void OnEnabled() override;
};

}  // namespace Game
