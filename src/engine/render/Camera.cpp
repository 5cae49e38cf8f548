#include "engine/render/Camera.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/Screen.h"

COMPONENT(Camera)

namespace {

struct Cameras {
    std::vector<Camera*> enabled;
};

std::vector<Camera*>& Enabled() { return Frame::Current().Room<Cameras>().enabled; }

}  // namespace

const std::vector<Camera*>& Camera::All() {
    // Depths may have changed. They are few, and a stable sort would allocate.
    std::vector<Camera*>& all = Enabled();
    for (auto next = all.begin(); next != all.end(); ++next)
        std::rotate(std::ranges::upper_bound(all.begin(), next, (*next)->depth, {}, &Camera::depth), next, next + 1);
    return all;
}

Camera* Camera::Main() {
    for (Camera* camera : All())
        if (camera->cullingMask & 1u << ObjectLayer::Default) return camera;
    return nullptr;
}

Rect Camera::View() const {
    return Rect::Around(Object().Position(), Vector2(Screen::Current().Aspect(), 1) * (2 * orthographicSize));
}

float Camera::PixelsPerUnit() const { return Screen::Current().Size().y / (2 * orthographicSize); }

Vector2 Camera::WorldToScreen(Vector2 point) const { return WorldToViewport(point) * Screen::Current().Size(); }

Vector2 Camera::ScreenToWorld(Vector2 pixel) const { return ViewportToWorld(pixel / Screen::Current().Size()); }

Vector2 Camera::WorldToViewport(Vector2 point) const {
    const Rect view = View();
    return (point - view.min) / view.Size();
}

Vector2 Camera::ViewportToWorld(Vector2 share) const {
    const Rect view = View();
    return view.min + share * view.Size();
}

void Camera::OnEnabled() { Enabled().push_back(this); }

void Camera::OnDisabled() { std::erase(Enabled(), this); }
