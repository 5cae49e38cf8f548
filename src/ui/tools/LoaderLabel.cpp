#include "ui/tools/LoaderLabel.h"

#include "engine/core/ComponentClass.h"
#include "game/tools/AnimationHelpers.h"

namespace UI {

COMPONENT(LoaderLabel)

void LoaderLabel::UpdateValue() {
    text = Orvalib::Loc::Str(key);
    if (!IsActiveInTree()) return;
    StopRoutine(dots);
    const auto show = [this](std::string_view shown) { Show(text + std::string(shown)); };
    dots = StartRoutine(Game::SimpleAnimations::AnimateTextWithDots(show, 1));
}

}  // namespace UI
