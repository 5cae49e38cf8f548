#include "ui/dialogs/DialogCacher.h"

#include <ranges>

#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Layers.h"
#include "engine/render/Screen.h"
#include "engine/ui/Image.h"

namespace UI {

COMPONENT(DialogCacher)

void DialogCacher::OnEnabled() {
    whileEnabled += Screen::Current().ResizedEvent.Subscribe([this] {
        if (!isOnBackground) return;
        ToForeground();
        isOnBackground = true;
        toBackgroundCoroutine = StartRoutine(CaptureNewScreen());
    });
}

void DialogCacher::ToBackground(bool blur) {
    if (std::exchange(isOnBackground, true)) return;
    blurs = blur;
    toBackgroundCoroutine = StartRoutine(Capture());
}

void DialogCacher::ToForeground() {
    if (!std::exchange(isOnBackground, false)) return;
    StopRoutine(toBackgroundCoroutine);
    for (const Ref<SceneObject>& picture : std::exchange(pictures, {}))
        if (picture) picture->Destroy();
    sharp.reset();
    blurred.reset();
    if (target) target->SetActive(true);
}

// Until lists, cameras and the blurred board have followed the new size, the player sees the real thing.
Routine DialogCacher::CaptureNewScreen() {
    co_await Seconds(0.1);
    co_await Capture();
}

Routine DialogCacher::Capture() {
    co_await EndOfFrame();
    // The later siblings, such as the shadow and the new dialog, are drawn over the picture and must not be in it.
    std::vector<std::pair<SceneObject*, Vector3>> leftOut;
    for (const auto& sibling : Object().Parent()->Children() | std::views::drop(Object().SiblingIndex() + 1))
        leftOut.emplace_back(sibling.get(), std::exchange(sibling->localScale, Vector3(0)));
    const std::uint32_t layers = boardOnly ? ObjectLayer::worldMask : ~0u;
    sharp.emplace().CaptureScreen(Texture::Blur::No, layers);
    if (blurs) blurred.emplace().CaptureScreen(Texture::Blur::Yes, layers);
    for (const auto& [sibling, scale] : leftOut) sibling->localScale = scale;

    AddPicture(*sharp);
    if (blurs) {
        Image& image = AddPicture(*blurred);
        image.color.a = 0;
        Tween::Field(image, image.color.a, 1, 1);
    }
    if (target) target->SetActive(false);
}

Image& DialogCacher::AddPicture(Texture& texture) {
    SceneObject& object = Object().AddChild("picture");
    pictures.push_back(&object);
    Image& image = object.Add<Image>();
    image.sprite = Sprite(texture);
    image.blocksPointer = false;
    return image;
}

}  // namespace UI
