#include "engine/core/ComponentClass.h"
#include "game/touch/Collider2DClickHandler.h"
#include "game/views/scenery/GameEnvironment.h"

namespace Game {
namespace {

// A tap on a locked landmark, or on the shade over it, plays its "locked" animation.
class ShadingLabelView : public Component {
public:
    Ref<Collider2DClickHandler> clickHandler;
    FIELDS(ShadingLabelView, clickHandler)

    void OnCreated() override {
        untilDestroyed +=
            clickHandler->OnClickEvent.Subscribe([this] { Ref(Object().Get<GameEnvironment>())->PlayNotification(); });
    }
};

}  // namespace

COMPONENT(ShadingLabelView)

}  // namespace Game
