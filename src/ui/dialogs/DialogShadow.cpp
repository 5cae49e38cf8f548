/*
 * Puts the dimming directly beneath a dialog and fades it, along with a blurred picture of the
 * board. The wanted state is kept in `dims`, and the picture in `board`, which is held until a
 * fade to clear has ended. While it is held, a resize or a new stage has it taken again.
 */
#include "ui/dialogs/DialogShadow.h"

#include "engine/core/ComponentClass.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "game/stage/GameStageController.h"

namespace UI {

COMPONENT(DialogShadow)

static constexpr float dimSeconds = 0.2f, clearSeconds = 0.14f;

void DialogShadow::OnCreated() {
    untilDestroyed += button->ClickEvent.Subscribe([this] { ClickEvent.Raise(); });
    // The board's camera follows a new screen or a new stage only in the next frame.
    const auto renew = [this](auto&&...) {
        Tween::Timer(*this, 0.05f).OnComplete([this] {
            // The picture may have been dropped while the timer ran.
            if (board) CaptureBoard();
        });
    };
    untilDestroyed += Screen::Current().ResizedEvent.Subscribe(renew);
    untilDestroyed += Game::GameStageController::WorldEnterEvent.Subscribe(renew);
}

void DialogShadow::MoveUnder(SceneObject& dialog) {
    const int last = static_cast<int>(dialog.Parent()->Children().size());
    // The order matters: the shadow goes last, then the dialog goes last and so lands over it.
    Object().SetSiblingIndex(last);
    dialog.SetSiblingIndex(last);
    Input::Current().RenewSight();
}

void DialogShadow::SetLook(bool visible, bool transparent, bool blurred) {
    if (button->Object().IsActive() != visible) Input::Current().RenewSight();
    button->Object().SetActive(visible);
    // A visible but transparent shadow counts as not dimming: its button is active, yet nothing
    // darkens.
    if (std::exchange(dims, visible && !transparent) == (visible && !transparent)) return;
    if (dims && blurred) {
        board.emplace();
        CaptureBoard();
    }
    const auto show = [this](float alpha) {
        image->color.a = alpha;
        blur->color.a = board ? alpha : 0;
    };
    fading.Kill();
    // Starts from the present alpha, so a fade that is turned round midway does not jump.
    fading = Tween::Value(*this, image->color.a, dims ? 1.f : 0.f, dims ? dimSeconds : clearSeconds, show);
    fading.OnComplete([this] {
        if (!dims) board.reset();
    });
}

void DialogShadow::CaptureBoard() {
    board->CaptureScreen(Texture::Blur::Yes, ObjectLayer::worldMask);
    blur->sprite = Sprite(*board);
}

}  // namespace UI
