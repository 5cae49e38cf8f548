#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameEntity.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"

#include "game/data/EntityDescription.h"

namespace Game {
namespace {

// Shows in the lock over a gate the key that it waits for. A picture of a gate, as on a card, has no lock.
class MistLockView : public GameEntityViewComponent {
public:
    Ref<SceneObject> sign, container;
    Color color;
    FIELDS(MistLockView, sign, container, color)

private:
    void OnInit(GameEntity& gate) override {
        sign->SetActive(true);
        if (innerView) return;
        const EntityType key(gate.description.keyEntityType);
        innerView = &App::ResourcesProvider::EntityViewFactory->CreateView(key, *container);
        if (innerView->shadow) innerView->shadow->SetEnabled(false);
        innerView->StopInnerAnimations();
        innerView->StopInnerParticles();
        innerView->ShaderProxy().SetColorize(color);
    }
    void Reset() override { sign->SetActive(false); }

    Ref<GameEntityView> innerView;
};

COMPONENT(MistLockView)

}  // namespace
}  // namespace Game
