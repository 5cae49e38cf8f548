#pragma once

#include "game/actions/GameEvent.h"
#include "scenarios/ScenarioFlags.h"
#include "scenarios/actions/CameraActions.h"
#include "scenarios/actions/ContextActions.h"
#include "scenarios/actions/EntityActions.h"
#include "scenarios/actions/KeeperActions.h"
#include "scenarios/actions/NarrativeActions.h"
#include "scenarios/actions/WaitingActions.h"
#include "scenarios/scripts/Scripts.h"

// The words in which scripts are written. Only their source files include this.
namespace App::Tutorials {

using namespace ScenarioLocation;
namespace Act = Game::GameEvent;
using Arrow = Game::GameArrowType;
using Control = Game::GameControllerId;
using Hud = UI::HudViewId;
using Messages = std::vector<Orvalib::LocalizationKey>;

inline constexpr char firstKeeperName[] = "garden_tutorial_keeper_name";

// A page with a picture for each message.
inline NarrativeAction Lesson(Messages messages, float delay = 0) {
    return {.messages = std::move(messages), .withAnimation = true, .delay = delay};
}

// Typed lines without a speaker.
inline NarrativeAction Narration(Messages messages) {
    return {.messages = std::move(messages), .shouldUseTypeAnimation = true};
}

inline NarrativeAction FirstKeeperSays(Messages messages, float delay, bool typed) {
    return {.messages = std::move(messages),
            .delay = delay,
            .shouldUseTypeAnimation = typed,
            .shouldShowSpeaker = true,
            .configSpeaker = "Keeper_1_1",
            .configSpeakerName = firstKeeperName};
}

// A keeper flies there and applauds.
inline GuideAction Admire(Game::EntityType target) {
    return {target,
            {.dragonTalkTrigger = Game::DragonTalkTrigger::happy, .animationTriggers = {"Applause_1", "Applause_2"}},
            true};
}

// All keepers fly to the gazebo and turn somersaults, while the view widens.
inline Steps GatherAtTheGazebo(Game::DragonTalkTrigger talk) {
    return {GuideAction{"TerritoryKey_Gazebo",
                        {.dragonTalkTrigger = talk,
                         .dragonsAmount = std::numeric_limits<int>::max(),
                         .animationTriggers = {"Sault_1", "Sault_2"},
                         .endPause = 5}},
            MoveCameraAction{{1.9f, -0.84f}, {.zoom = 10.2f, .duration = 2}}};
}

// How the next level maps mark the rewards of one level. It holds until another such step takes it back.
struct SetRewardHighlightInDialog {
    bool enabled = false, highlightPossible = false, highlightGuaranteed = false;
    int level = 0;
    bool takesAFrame = true;
    FIELDS(SetRewardHighlightInDialog, enabled, highlightPossible, highlightGuaranteed, level, takesAFrame)
    Routine Execute(GameScenarioContext*) const;
};

inline SetRewardHighlightInDialog HighlightPossibleRewards() { return {.enabled = true, .highlightPossible = true}; }

// The map forgets its highlights when the game ends, so the wait sets them again.
inline Steps WaitForFirstLevel() { return ParallelActions(Steps{HighlightPossibleRewards(), WaitFor(Act::progress)}); }

}  // namespace App::Tutorials
