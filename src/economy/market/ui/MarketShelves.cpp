#include "engine/core/ComponentClass.h"
#include "engine/ui/RectTransform.h"

namespace App {

// Makes the market's stall higher by as many shelves as the screen has room for.
class MarketShelves : public RectComponent {
public:
    std::vector<Ref<SceneObject>> shelves;  // from the lowest
    float shelfHeight = 0;
    float stallHeight = 0;  // without a shelf
    float headroom = 0;     // of the parent's height, for what stands above the stall

    FIELDS(MarketShelves, shelves, shelfHeight, stallHeight, headroom)

    void OnEnabled() override { OnLateUpdate(); }
    void OnLateUpdate() override {
        const float room = Ref(RectTransform::Of(*Object().Parent()))->Size().y - headroom;
        float height = stallHeight;
        for (const Ref<SceneObject>& shelf : shelves) {
            shelf->SetActive(height + shelfHeight <= room);
            if (shelf->IsActive()) height += shelfHeight;
        }
        Rectangle().sizeDelta.y = height;
    }
};
COMPONENT(MarketShelves)

}  // namespace App
