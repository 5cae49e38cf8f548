/*
 * Fades a dialog in by animating the dialog itself, and out by animating a picture of it. For the
 * exit the dialog is drawn once into a texture, which a new object under the given parent shows
 * while it shrinks and vanishes. The dialog must therefore still be drawable when its exit begins,
 * but the fading does not need it afterwards.
 */
#include "ui/dialogs/DialogMotions.h"

#include "engine/animation/Animator.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "ui/dialogs/BaseDialog.h"

namespace UI {
namespace {

constexpr float enterScale = 0.85f, enterSeconds = 0.26f, appearSeconds = 0.16f;
constexpr float exitScale = 0.92f, exitSeconds = 0.14f;

struct DialogPicture : Component {
    Texture texture;
};

// Draws the object alone, on a clear ground. For that moment it is a canvas of its own, on a layer of its own.
void RenderAlone(SceneObject& object, Texture& texture) {
    constexpr int spareLayer = 30;
    Canvas& canvas = object.Add<Canvas>();
    const int layer = std::exchange(object.layer, spareLayer);
    texture.Render(Canvases::Current().InterfaceCamera(), Screen::Current().Size(), 1u << spareLayer);
    object.layer = layer;
    canvas.Destroy();
}

}  // namespace

void PlayEntrance(BaseDialog& dialog) {
    if (dialog.motion == DialogMotion::None) return;
    SceneObject& object = dialog.Object();
    CanvasGroup& group = dialog.RequireComponent<CanvasGroup>();
    // Tweens left from an earlier motion would write alpha and scale against the new ones.
    Tween::KillAll(group);
    Tween::KillAll(object);
    group.alpha = 0;
    Tween::Field(group, group.alpha, 1, appearSeconds);
    if (dialog.motion != DialogMotion::Pop) return;
    object.localScale = Vector3(enterScale);
    Tween::Scale(object, Vector3(1), enterSeconds).SetEase(Ease::OutBack);
}

void PlayExit(BaseDialog& dialog, SceneObject& pictureParent) {
    // A dialog that hides with its own Animator gets no picture, or it would be seen leaving
    // twice.
    if (dialog.motion == DialogMotion::None || (dialog.hideWithAnimation && dialog.Object().Get<Animator>())) return;
    SceneObject& object = pictureParent.AddChild("closedDialog");
    // The texture belongs to the picture's object, so it lasts as long as the image that draws it.
    Texture& texture = object.Add<DialogPicture>().texture;
    RenderAlone(dialog.Object(), texture);
    Image& image = object.Add<Image>();
    image.sprite = Sprite(texture);
    image.blocksPointer = false;
    if (dialog.motion == DialogMotion::Pop)
        Tween::Scale(object, Vector3(exitScale), exitSeconds).SetEase(Ease::InCubic);
    Tween::Field(image, image.color.a, 0, exitSeconds).SetEase(Ease::InCubic).OnComplete([&object] {
        object.Destroy();
    });
}

}  // namespace UI
