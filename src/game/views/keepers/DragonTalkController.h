#pragma once

#include "framework/utils/RandomList.h"
#include "game/core/BaseGameController.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityMessage.h"
#include "game/keepers/behaviour/DragonTalkTrigger.h"

namespace Game {

// Lets keepers say a short line when they hatch, land, tire, wake, are sent to work or tapped. It is busy with a keeper
// while its line shows, and drops what the keeper would say meanwhile. What nobody has asked for is dropped also while
// several others speak, or out of the player's sight. No line comes twice within a minute. A world without views has
// none.
class DragonTalkController : public BaseGameController, public IEntityMessageHandler {
public:
    // Without a line for the occasion the keeper says its own name.
    void Speak(DragonTalkTrigger occasion, GameEntity& speaker);

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void Prepare() override;
    void Activate() override;

    bool speakOnCreate = true;  // a lesson may want a keeper to hatch silently

private:
    Routine Greet(Ref<GameEntity> keeper);
    // An empty one if the occasion has no lines, and none if all of them were said just now.
    std::optional<std::string> ChooseLine(DragonTalkTrigger occasion);
    bool WasJustSaid(const std::string& key) const;

    OrderedMap<DragonTalkTrigger, std::vector<std::string>> lines;  // their keys, and last those said last
    OrderedMap<std::string, GameMoment> saidAt;
    std::optional<Orvalib::WeightedRandomNestedList<std::string>> tapLines;
};

}  // namespace Game
