#pragma once

#include "game/core/GameWorldState.h"
#include "game/core/IGameWorldSubController.h"

namespace Game {

// Keeps the entities that the world's design has marked: goals point at them, and some show above the mist long before
// the player can reach them. It lives on the stage's object.
class InteractiveController : public Orvalib::BaseComponent, public IGameWorldSubController {
public:
    std::string AnalyticsName() const override { return "Interactive controller"; }

    // The marked entities that are on the board.
    OrderedMap<GameEntity*, Interactive> GetEntities() const;

    // For the editor, by the ids of entities.
    void Add(std::string_view id, Interactive record) { runtimeState.map[id] = std::move(record); }
    void Remove(std::string_view id) { runtimeState.map.Remove(id); }
    bool HasItem(std::string_view id) const { return runtimeState.map.Contains(id); }
    const Interactive* TryGetItem(std::string_view id) const { return runtimeState.map.Find(id); }

    void SetAwaitsCelebration(std::string_view id, bool awaits) {
        if (Interactive* record = runtimeState.map.Find(id)) record->awaitsCelebration = awaits;
    }

    void Init(GameStageConfig&) override {}
    void LoadFrom(const GameWorldState& state) override;
    void Play() override;
    void SaveInto(GameWorldState& state) override { state.interactives = runtimeState; }

    Event<GameEntity&, const Interactive&> InteractiveEntityCreatedEvent;
    Event<GameEntity&> InteractiveEntityRemovedEvent;

private:
    void OnEntityCreated(GameEntity& entity);
    void OnEntityRemoved(GameEntity& entity);

    GameWorldState::Interactives runtimeState;
    std::vector<Ref<GameEntity>> allEntities;
    std::vector<Ref<GameEntity>> aboveMistEntities;
    Subscriptions subscriptions;
};

}  // namespace Game
