#pragma once

#include "scenarios/Steps.h"

// Steps that tell the story: speeches, lessons with pictures, and the letter.
namespace App {

// Until the player has read all its messages. It waits its turn behind open dialogs.
struct NarrativeAction {
    std::vector<Orvalib::LocalizationKey> messages;
    bool withAnimation = false;  // a lesson, with a picture for each message
    float delay = 0;             // seconds of engine time
    bool waitsForHand = false;   // for a speech between the player's own deeds, which must not swallow the next one
    bool shouldUseTypeAnimation = false;
    bool shouldShowSpeaker = false;  // the type below, or else the keeper that an earlier step has chosen
    std::string savedKeeperKey;
    Game::EntityType configSpeaker;
    Orvalib::LocalizationKey configSpeakerName;
    FIELDS(NarrativeAction, messages, withAnimation, delay, waitsForHand, shouldUseTypeAnimation, shouldShowSpeaker,
           savedKeeperKey, configSpeaker, configSpeakerName)
    Routine Execute(GameScenarioContext* context) const;
};

// Sets the flag on which the keepers' dialogue of the same name starts, and waits until that is over.
struct NarrativeDialogAction {
    std::string scenarioName;
    FIELDS(NarrativeDialogAction, scenarioName)
    Routine Execute(GameScenarioContext* context) const;
};

// Opens the envelope that the stage has brought, and waits until the letter is read. Without a letter it ends at once.
struct ShowIntroDialogAction {
    Routine Execute(GameScenarioContext*) const;
};

// The letter over the whole island, and then the flight down to the garden.
struct ShowIntroDialogCameraFlyAction {
    Routine Execute(GameScenarioContext* context) const;
};

}  // namespace App
