#pragma once

#include <functional>

#include "game/data/ArrowTask.h"
#include "hints/TooltipConfig.h"

namespace Game {
class GameManager;
}

namespace App {

// What a hint asks of one kind of interaction. The trackers know a rule by its address.
struct InteractionRule {
    bool IsFittingEntityType(Game::EntityType type) const;
    bool Check(int amount, Game::EntityType type) const { return amount >= amountOfItems && IsFittingEntityType(type); }
    bool CheckInteractionCount(float interactions) const { return interactionCount.ContainsValue(interactions); }

    InteractionTypes trackerType;
    Game::EntityFilter filterWhite, filterBlack;
    int amountOfItems = 1;  // of one type, on the board
    CountMode countMode;
    Orvalib::FloatRange interactionCount;
};

using TooltipCondition = std::function<bool(Game::GameManager& world)>;

// Whether hints of some kind may run at all at this point of the player's way.
struct TooltipGroup {
    // An empty name means "main". Throws DataError for an unknown one.
    static const TooltipGroup& GetGroup(std::string_view name);

    std::string_view name;
    bool (*canRun)(Game::GameManager& world);
};

// One hint, as its row of the table describes it. It never changes: the garden's controller keeps what is showing.
class Tooltip {
public:
    // Throws DataError for an unknown group.
    explicit Tooltip(const TooltipConfig& config);

    // Whether all its conditions hold and each of its rules allows some type.
    bool Check(Game::GameManager& world) const;
    // The types that it would point at with one of its rules.
    Game::EntityTypeList GetAllowedEntities(Game::GameManager& world, const InteractionRule& rule) const;
    // None unless its id is one of the hints that have an arrow for this interaction.
    std::optional<Game::GameArrowType> ArrowFor(InteractionTypes interaction) const;

    const TooltipConfig config;
    const TooltipGroup& group;
    const std::vector<InteractionRule> rules;  // one for each interaction that the row names

private:
    std::vector<TooltipCondition> conditions;
};

}  // namespace App
