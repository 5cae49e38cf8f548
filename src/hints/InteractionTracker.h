#pragma once

#include "game/core/EntityLocks.h"
#include "hints/Tooltip.h"

namespace App {

// How often the player has done one kind of interaction, ever. It is saved as it is.
struct TrackerStatistics {
    void RegisterInteraction(Game::EntityType type);
    float GetInteractionsCount(CountMode mode, Game::EntityType type) const;

    std::int64_t interactionCount = 0;
    OrderedMap<Game::EntityType, int> typeCountMap;
    OrderedMap<Game::EntityChainId, int> chainCountMap;

    FIELDS(TrackerStatistics, interactionCount, AsPairs(typeCountMap), AsPairs(chainCountMap))
};

// Watches one kind of interaction for the hints: with which types it can be done now, and when the player does it.
// It does not see what is locked, nor what wears an arrow other than a hint's.
class InteractionTracker {
public:
    explicit InteractionTracker(InteractionTypes type) : interactionType(type) {}

    void RegisterTrackingRule(const InteractionRule& rule) { fittingTargets[&rule]; }
    // The types of which the board has enough and which the player has not used too often, in the order in which they
    // appeared. Types that the player's settings keep from merging are left out.
    Game::EntityTypeList TryGetAllowedEntityTypes(const InteractionRule& rule) const;

    void Subscribe(Game::GameManager& world);
    void Unsubscribe();

    const InteractionTypes interactionType;
    TrackerStatistics statistics;

    Event<const InteractionRule&, Game::EntityType> InteractionHappens;  // for each rule that it fulfils
    Event<> RuleCountersChanged;                                         // what a rule allows may have changed

private:
    template <class System>
    void Follow(Game::GameManager& world, System& system, const std::vector<Game::IEntityLock*>& locks);
    void OnItemAdded(const Game::GameEntity& entity);
    void OnItemRemoved(const Game::GameEntity& entity);
    void UpdateFitting(Game::EntityType type);
    void OnInteraction(Game::EntityType type, int usedCount = 1);
    bool IsPossible(Game::EntityType type) const;

    OrderedSet<const Game::GameEntity*> trackables;
    OrderedMap<Game::EntityType, int> amounts;
    OrderedMap<const InteractionRule*, Game::EntityTypeList> fittingTargets;
    Game::EntitiesLockObserver dependencies;
    Subscriptions subscriptions;
};

}  // namespace App
