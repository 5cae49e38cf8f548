#pragma once

#include "framework/assets/BaseViewFactory.h"
#include "game/data/EntityType.h"

namespace Game {

class GameEntityView;
struct EntityDescription;

// Makes the view that an entity's description names. What has no template gets an empty one, never none. Only flying
// dew, of which there is much, is pooled, unless the caller brings a pool.
class GameEntityViewFactory : public Orvalib::BaseViewFactory {
public:
    GameEntityViewFactory();

    GameEntityView& CreateView(const EntityDescription& description, SceneObject& parent, PoolsMap* pool = nullptr);
    GameEntityView& CreateView(EntityType type, SceneObject& parent, PoolsMap* pool = nullptr);

    static int GetPreferredLayer(const EntityDescription& description);
};

}  // namespace Game
