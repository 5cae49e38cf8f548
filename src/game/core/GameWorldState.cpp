#include "game/core/GameWorldState.h"

#include "game/data/EntityDescription.h"

template const RecordInfo& RecordOf<Game::GameWorldState>();

namespace Game {

GameWorldState::GameWorldState() = default;
GameWorldState::GameWorldState(GameWorldState&&) noexcept = default;
GameWorldState& GameWorldState::operator=(GameWorldState&&) noexcept = default;
GameWorldState::~GameWorldState() = default;

GameWorldState GameWorldState::Copy() const {
    GameWorldState copy;
    ::Copy(copy, *this);
    return copy;
}

void GameWorldState::AddEntity(std::string_view id, const EntityDescription& description, Cell cell) {
    layer.map[id] = description.entityType;
    entities.position.map[id].SetPosition(cell);
    LayerInteractionComponent& place = entities.layerInteraction.map[id];
    place.size = description.size;
    place.SetLayerChild(description.InLayer());
    place.SetSnapTarget(cell);
}

}  // namespace Game
