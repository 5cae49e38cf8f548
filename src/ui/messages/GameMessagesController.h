#pragma once

#include <deque>

#include "engine/content/AssetName.h"
#include "ui/elements/UiElement.h"
#include "ui/messages/GameMessage.h"

namespace Game {
class GameEntity;
}

namespace UI {

// Shows the announcements of a stage, one at a time and in the order in which they were asked for. It announces by
// itself that all land is healed and that all keepers sleep.
class GameMessagesController : public UiElementFeature {
public:
    using Message = GameMessage;
    static constexpr const char* SLEEP_PLAY_LEVELS = "game_message_all_sleeping_play_levels";

    OrderedMap<Message, TemplateName> factory;  // each with a GameMessageView
    FIELDS(GameMessagesController, factory)

    // A text key replaces the usual text.
    void ShowMessage(Message type, std::string localizationId = {});
    bool IsShown() const { return static_cast<bool>(playing); }

    // Announces the basket that brings rarer keepers, when that is what was found for the first time.
    void OnEntityDiscovered(const Game::GameEntity& entity);

    static inline Event<Message> MessageShownEvent;  // it has played to its end

    void Subscribe() override;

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
