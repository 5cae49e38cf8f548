#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/ui/ScrollView.h"

namespace UI {

// Shows a fade at each edge of a scroll view beyond which there is more to see.
class SideFades : public Component {
public:
    Ref<ScrollView> scrollRect;
    Ref<SceneObject> fadeTop, fadeBottom;  // left and right for a view that scrolls sideways
    FIELDS(SideFades, scrollRect, fadeTop, fadeBottom)

    void OnLateUpdate() override {
        constexpr float leastHidden = 10;
        const int axis = scrollRect->vertical;
        const float hidden = std::max(0.f, scrollRect->content->Size()[axis] - scrollRect->Viewport().Size()[axis]);
        const float position = scrollRect->NormalizedPosition()[axis];
        const float passed = hidden * (scrollRect->vertical ? 1 - position : position);
        const Vector2 beyondEdges(passed, hidden - passed);
        if (std::exchange(shown, beyondEdges) == beyondEdges) return;
        fadeTop->SetActive(beyondEdges[0] > leastHidden);
        fadeBottom->SetActive(beyondEdges[1] > leastHidden);
        LogInfo("fadeTop {}, fadeBottom {}", beyondEdges[0], beyondEdges[1]);
    }

private:
    std::optional<Vector2> shown;
};
COMPONENT(SideFades)

}  // namespace UI
