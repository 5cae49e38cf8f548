#include "game/touch/Collider2DClickHandler.h"

#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "game/touch/Collider2D.h"
#include "game/touch/InputTools.h"

namespace Game {

COMPONENT(Collider2DClickHandler)

void Collider2DClickHandler::OnEnabled() {
    whileEnabled += TouchInput::Current().ClickEvent.Subscribe([this](Vector2 point, bool isDouble, bool isLong) {
        if (!Ref(Object().Get<Collider2D>())->Overlaps(InputTools::ScreenToWorld(point))) return;
        if (isLong) OnLongTapEvent.Raise();
        (isDouble || isLong ? OnDoubleClickEvent : OnClickEvent).Raise();
    });
}

}  // namespace Game
