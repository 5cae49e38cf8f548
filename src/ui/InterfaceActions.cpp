// The game actions that count dialogs, messages and what happens on the HUD.
#include "framework/utils/EnumTools.h"
#include "game/actions/GameEventHandler.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/features/ButtonUiView.h"
#include "ui/hud/BaseGameUI.h"
#include "ui/hud/BaseHudView.h"
#include "ui/messages/GameMessagesController.h"

using namespace Game;
using namespace Orvalib;

namespace UI {
namespace {

using Handler = GameEventHandler;

// Serves opening and closing alike, as the caller chooses the event. The handler is captured by
// reference and its filter is read at each event, so the handler must live as long as the
// subscription.
void CountDialogs(Handler& handler, auto& event) {
    handler.On(event,
               [&handler](const BaseDialog& dialog) { handler.CountIf(dialog.AnalyticsName() == handler.filter); });
}

void FollowMessages(Handler& handler) {
    // The filter is turned into an enum value once, here, so each shown message needs only a
    // comparison of two values.
    const std::optional<GameMessage> named = EnumTools::Named<GameMessage>(handler.filter);
    if (!named) LogError("Invalid message: {}", handler.filter);
    handler.On(GameMessagesController::MessageShownEvent, [&handler, wanted = named.value_or(GameMessage())](
                                                              GameMessage shown) { handler.CountIf(shown == wanted); });
}

// Without a valid id or a current game UI the list is empty, and the loops of the callers simply
// do nothing. The id is tested first because it is dereferenced afterwards.
std::vector<BaseHudView*> HudViews(std::optional<HudViewId> id) {
    return id && BaseGameUI::Current() ? BaseGameUI::Current()->hud->GetHudViews(*id) : std::vector<BaseHudView*>();
}

void FollowQuestButtons(Handler& handler) {
    // The tree is searched once, when the action starts to be followed. Inactive buttons are
    // included so that one which is hidden now still counts its clicks when it appears later.
    for (const BaseHudView* view : HudViews(HudViewId::Quests))
        for (ButtonUiView* button : view->Object().GetInTree<ButtonUiView>(SceneObject::Inactive::Include))
            if (button->customAnalyticsName == handler.filter) handler.CountEach(button->ClickEvent);
}

// A view passes only when it has neither a tooltip nor an arrow. Each view with the filter's id is
// put to CountIf separately.
void CheckHudMarks(Handler& handler) {
    for (const BaseHudView* view : HudViews(EnumTools::Named<HudViewId>(handler.filter)))
        handler.CountIf(!view->Effect().HasTooltip() && !view->Effect().ArrowPointer());
}

void FollowHudMarks(Handler& handler) {
    // The marks may be gone already, in which case no change event would come to tell of it. So
    // the state is checked once before waiting for changes.
    CheckHudMarks(handler);
    // A change of either mark on one view checks all the views again, since the event itself does
    // not say whether the other mark is still there.
    for (const BaseHudView* view : HudViews(EnumTools::Named<HudViewId>(handler.filter)))
        for (Event<>* event : {&view->Effect().TooltipChangeEvent, &view->Effect().ArrowChangeEvent})
            handler.On(*event, [&handler] { CheckHudMarks(handler); });
}

const GameActionSources sources{
    {GameEvent::dialog_open, [](Handler& handler) { CountDialogs(handler, DialogManager::DialogShownEvent); }},
    {GameEvent::dialog_close, [](Handler& handler) { CountDialogs(handler, DialogManager::DialogHiddenEvent); }},
    {GameEvent::message_shown, FollowMessages},
    {GameEvent::ui_quest_button_click, FollowQuestButtons},
    {GameEvent::hud_tooltips_empty, FollowHudMarks},
};

}  // namespace
}  // namespace UI
