#pragma once

#include "ui/hud/HudController.h"
#include "ui/messages/GameMessage.h"

namespace UI {

class GameMessagesController;

// The interface of one stage: its HUD and its messages. All of it is switched on when the world is entered and off when
// it is left, so a view always finds a running world.
class BaseGameUI : public Orvalib::BaseComponent {
public:
    // The current stage's interface, from the stage's creation on. Null between stages, and for a stage without one.
    static BaseGameUI* Current() { return current.Get(); }

    Ref<SceneObject> content;
    Ref<HudController> hud;
    std::vector<HudViewId> hiddenViews;  // this kind of stage shows them only to a dialog that requires them
    FIELDS(BaseGameUI, content, hud, hiddenViews)

    // Messages play one after the other. A text key replaces the usual text.
    void ShowMessage(GameMessage message, std::string customLabel = {});
    bool IsMessageShown() const;

    void OnCreated() override;

private:
    static inline Ref<BaseGameUI> current;

    Ref<GameMessagesController> messagesController;
};

}  // namespace UI
