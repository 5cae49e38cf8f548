#include "engine/core/ComponentClass.h"
#include "engine/render/SpriteRenderer.h"
#include "game/core/GameEntity.h"
#include "game/core/components/LandComponents.h"
#include "game/views/entity/GameEntityViewComponent.h"

namespace Game {
namespace {

// Shows the key of a territory as a ruin until it is revived.
class TerritoryKeyPicture : public GameEntityViewComponent, public IUpdatable {
public:
    Ref<SpriteRenderer> picture;
    Sprite revived;
    FIELDS(TerritoryKeyPicture, picture, revived)

    void CheckAssertions() const override {
        if (!picture) throw DataError("it has no picture");
    }
    void OnWorldUpdate() override { Show(gameEntity->Get<TerritoryKey>()); }

private:
    void OnInit(GameEntity& entity) override { Show(entity.Get<TerritoryKey>()); }
    void Show(const TerritoryKey* key) const {
        if (key && key->revived) picture->sprite = revived;
    }
};

COMPONENT(TerritoryKeyPicture)

}  // namespace
}  // namespace Game
