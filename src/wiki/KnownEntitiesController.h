#pragma once

#include <functional>

#include "framework/persistence/ModuleWithState.h"
#include "game/data/EntityType.h"

namespace Game {
class GameEntity;
class EntityFilter;
class GameManager;
struct EntityDescription;
}  // namespace Game

namespace App {

// Types by their chain. A chain has an entry exactly while it has a type.
struct KnownEntitiesMap {
    void Add(const Game::EntityDescription& description);
    void Remove(const Game::EntityDescription& description);

    Game::EntityType TryGetFirstEntity(Game::EntityChainId chain) const;  // in the chain's order, or no type
    int GetKnownEntities(Game::EntityChainId chain) const;

    OrderedMap<Game::EntityChainId, Game::EntityTypeList> map;
};

struct KnownEntitiesState {
    Game::EntityTypeList knownEntities, newEntities;  // in the order in which they were met
    bool tutorialShown = false;

    FIELDS(KnownEntitiesState, knownEntities, newEntities, tutorialShown)
};

// Remembers which types the player has met, in whatever world. A type that has a card in the album (the wiki) is also
// "new" from then until the player has turned that card. What a world holds when it is loaded is not looked at, what
// stands on dry ground only when that has healed, and a landmark when it is restored.
class KnownEntitiesController : public Orvalib::ModuleWithState<KnownEntitiesState> {
public:
    KnownEntitiesController() : ModuleWithState("Wiki_known_entities") {}

    using ChainFilter = std::function<bool(Game::EntityChainId)>;

    // Whether the type has a card in the album.
    static bool ShouldTrack(Game::EntityType type);

    // Whether this player's album has a card for the type, be it one that is still to be found.
    bool IsInAlbum(const Game::EntityDescription& description) const;
    bool IsUnknown(const Game::EntityDescription& description) const;
    bool KnowsAny(const Game::EntityFilter& filter) const;
    bool IsNewlyDiscovered(Game::EntityType type) const;
    int GetChainProgress(Game::EntityChainId chain) const { return knownEntitiesMap.GetKnownEntities(chain); }

    // These pass over a new type that has lost its card in an update of the content.
    bool HasNewEntities() const { return !newEntitiesMap.map.IsEmpty(); }
    Game::EntityType GetNewEntity() const;  // the newest; no type when there is none
    Game::EntityType GetNewEntity(Game::EntityChainId chain) const { return newEntitiesMap.TryGetFirstEntity(chain); }
    int ChainNewEntities(Game::EntityChainId chain) const { return newEntitiesMap.GetKnownEntities(chain); }
    bool ChainHasNewEntities(Game::EntityChainId chain) const { return ChainNewEntities(chain) > 0; }
    int ChainsWithNewEntities(const ChainFilter& filter = {}) const;

    // Called when the player has turned the type's card.
    void OnNewEntityShown(Game::EntityType type);

    // A reward that is still hidden is announced when it has landed, and not when it is created.
    void DeferShowingDiscoveredLabel(Game::EntityType type);
    void ExecuteDeferredDiscoveredLabel(Game::GameEntity& entity);

    // A line that explains the album. The callback runs when it has been read.
    void ShowTutorial(std::function<void()> callback = {}) { StartRoutine(PlayTutorial(std::move(callback))); }
    bool IsTutorialShown() const { return Saved().tutorialShown; }

    Event<Game::GameEntity&> NewEntityDiscoveredEvent;     // of any type
    Event<Game::GameEntity&> AnnounceEvent;                // the moment for its label and its flight to the album
    Event<Game::EntityType> NewWikiEntityDiscoveredEvent;  // it has become new
    Event<Game::EntityType> NewEntityShownEvent;
    Event<Game::EntityChainId> ChainUpdateEvent;  // after either of those two
    Event<> UpdateEvent;                          // after that

    Routine Init() override;

private:
    void BuildMaps();
    void AddKnown(const Game::EntityDescription& description);
    // The card that becomes new when the type is met; null when there is none.
    const Game::EntityDescription* AddCard(const Game::EntityDescription& met);
    void Follow(Game::GameManager& world);
    void OnEntityCreated(Game::GameManager& world, Game::GameEntity& entity);
    void RaiseUpdates(Game::EntityChainId chain);
    Routine PlayTutorial(std::function<void()> callback);

    OrderedSet<Game::EntityType> known;  // those of the state, to be looked up for every entity that is created
    KnownEntitiesMap knownEntitiesMap, newEntitiesMap;
    OrderedSet<Game::EntityType> deferredDiscoverEntities;
    Subscriptions whileInWorld;
};

}  // namespace App
