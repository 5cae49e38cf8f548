#pragma once

#include <deque>

#include "engine/content/AssetName.h"
#include "ui/elements/UiElement.h"
#include "ui/messages/GameMessage.h"

namespace UI {

// Shows the announcements of a stage, one at a time and in the order in which they were asked for.
class GameMessagesController : public UiElementFeature {
public:
    using Message = GameMessage;

    OrderedMap<Message, TemplateName> factory;  // each with a GameMessageView
    FIELDS(GameMessagesController, factory)

    // A text key replaces the usual text.
    void ShowMessage(Message type, std::string localizationId = {});
    bool IsShown() const { return static_cast<bool>(playing); }

    static inline Event<Message> MessageShownEvent;  // it has played to its end

    void Subscribe() override { PlayQueueIfIdle(); }

private:
    struct MessageTask {
        Message message;
        std::string customLabel;
    };

    void PlayQueueIfIdle();
    Routine PlayQueue();
    Routine Play(MessageTask task);

    std::deque<MessageTask> queue;
    RoutineRef playing;
};

}  // namespace UI
