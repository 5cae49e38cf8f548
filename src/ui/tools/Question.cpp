#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"

namespace UI {

// On what asks the player to confirm a deed. Until it is gone nothing opens by itself.
class Question : public Component {
public:
    void OnUpdate() override { TouchInput::Current().NoteQuestion(); }
};
COMPONENT(Question)

}  // namespace UI
