/*
 * Draws trees of interface rectangles, lays them out when their inputs change, and finds which
 * object lies under a point. Enabled canvases enter themselves in the list of Canvases, which both
 * the layout pass and the search for a touched object walk. Layout starts only from outermost
 * canvases, while a nested canvas is drawn and searched on its own. Drawing goes down the tree
 * with a transform and a Shade; the search goes through the same tree backwards, so that what was
 * drawn last is found first. Both leave out a child that has a canvas of its own.
 */
#include "engine/ui/Canvas.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/Camera.h"
#include "engine/render/Painter.h"
#include "engine/render/Screen.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerRouter.h"

COMPONENT(Canvas)
COMPONENT(CanvasGroup)
COMPONENT(Mask)
COMPONENT(SafeArea)

namespace {

constexpr int interfaceDepth = 100;

// What the groups around an object add up to.
struct Shade {
    float alpha = 1;
    bool muted = false;
    bool blocksPointer = true;
    float grey = 0;

    // Alphas multiply, so 0.5 inside 0.5 gives 0.25, while grey takes the strongest value and
    // muting anywhere on the way down stays. Without a group the shade passes on unchanged.
    Shade With(const RectTransform* rectangle) const {
        const CanvasGroup* group = rectangle ? rectangle->parts.group : nullptr;
        if (!group) return *this;
        // Nobody means to touch what is not seen.
        return {alpha * group->alpha, muted || group->muted, blocksPointer && group->blocksPointer && group->alpha > 0,
                std::max(grey, group->grey)};
    }
};

// Adds up the groups above the object from the outermost inwards, but not its own: DrawTree and
// HitInTree apply that themselves, and it would otherwise count twice.
Shade ShadeAround(const SceneObject& object) {
    const SceneObject* parent = object.Parent();
    return parent ? ShadeAround(*parent).With(RectTransform::Of(*parent)) : Shade();
}

bool BelongsToParentCanvas(const SceneObject& child) {
    if (!child.IsActive()) return false;
    const RectTransform* rectangle = RectTransform::Of(child);
    return !rectangle || !rectangle->parts.canvas;
}

void DrawTree(Painter& painter, const SceneObject& object, const Affine& toWorld, Shade shade) {
    const RectTransform* rectangle = RectTransform::Of(object);
    shade = shade.With(rectangle);
    // Alphas are multiplied, so nothing below could become visible again. Leaving before a mask is
    // pushed also keeps pushes and pops in balance.
    if (shade.alpha <= 0) return;
    painter.transform = toWorld;
    painter.opacity = shade.alpha;
    painter.SetGrey(shade.grey);
    if (rectangle && rectangle->parts.graphic)
        rectangle->parts.graphic->Draw(painter, rectangle->LocalRect(), shade.muted);

    // Pushed after the object's own graphic, so a mask cuts the embedded group and the children
    // but not the picture it sits on. Either kind of push is undone by the one PopClip at the end.
    const Mask* mask = rectangle ? rectangle->parts.mask : nullptr;
    if (mask && mask->shape) painter.PushMask(mask->shape, Grown(mask->Window(), Vector2(mask->shape.Overhang())));
    else if (mask) painter.PushClip(mask->Window());

    const auto* group = FindExactly<SortingGroup>(object);
    if (group && group->embedded && group->IsEnabled() && !object.Get<Canvas>()) painter.DrawEmbedded(*group);
    for (const auto& child : object.Children())
        if (BelongsToParentCanvas(*child)) DrawTree(painter, *child, toWorld * child->LocalToParent(), shade);
    if (mask) painter.PopClip();
}

SceneObject* HitInTree(SceneObject& object, const Affine& toWorld, Vector2 worldPoint, bool onlyHandlers) {
    const RectTransform* rectangle = RectTransform::Of(object);
    // Looks at this object's own group only, since a blocked parent has already ended the search
    // and ObjectAt has checked the groups above the root. A transform squeezed to nothing on an
    // axis has no inverse, so it is turned away before one is taken.
    if (!Shade().With(rectangle).blocksPointer || toWorld.right == Vector2() || toWorld.up == Vector2()) return nullptr;
    const Vector2 point = toWorld.Inverse().Point(worldPoint);
    const RectTransform::Parts parts = rectangle ? rectangle->parts : RectTransform::Parts();

    // Children come before the object itself, because they are drawn over it. They are tried even
    // when the point is outside this rectangle, unless a mask shuts it out.
    if (!parts.mask || parts.mask->Window().Contains(point))
        for (auto child = object.Children().rbegin(); child != object.Children().rend(); ++child) {
            if (!BelongsToParentCanvas(**child)) continue;
            const Affine childToWorld = toWorld * (*child)->LocalToParent();
            if (SceneObject* hit = HitInTree(**child, childToWorld, worldPoint, onlyHandlers)) return hit;
        }
    // The padding widens only the handler's area; a graphic that merely blocks is hit in its plain
    // rectangle. With onlyHandlers, neither such graphics nor handlers that are not interactable
    // stop a touch.
    if (parts.handler && (parts.handler->interactable || !onlyHandlers) &&
        Grown(rectangle->LocalRect(), parts.handler->touchPadding).Contains(point))
        return &object;
    const bool blocks = parts.graphic && parts.graphic->blocksPointer && !onlyHandlers;
    return blocks && rectangle->LocalRect().Contains(point) ? &object : nullptr;
}

// Compares as the canvases are drawn.
std::vector<int> PlaceInOrder(const Canvas& canvas) {
    // Holds whether the canvas is on the screen, its layer, its order, then the sibling indices
    // from the top of the tree down. Vectors compare from the front, and a longer one wins over
    // its own beginning: a canvas at {1, 5, 0, 2} lies below its nested one at {1, 5, 0, 2, 3}, if
    // layer and order are equal.
    std::vector<int> place;
    for (const SceneObject* object = &canvas.Object(); object->Parent(); object = object->Parent())
        place.insert(place.begin(), object->SiblingIndex());
    place.insert(place.begin(),
                 {!Canvas::Around(canvas.Object())->worldSpace, canvas.sortingLayer.Index(), canvas.sortingOrder});
    return place;
}

}  // namespace

float Canvas::PixelsPerUnit() { return Screen::Current().PixelsPerInterfaceUnit(); }

Vector2 Canvas::ScreenSize() { return Screen::Current().Size() / PixelsPerUnit(); }

Canvas* Canvas::Around(const SceneObject& object) {
    // Walks on to the root instead of stopping at the first canvas, and counts the object's own.
    // Stays null if there is none.
    Canvas* outermost = nullptr;
    for (const SceneObject* around = &object; around; around = around->Parent())
        if (Canvas* canvas = FindExactly<Canvas>(*around)) outermost = canvas;
    return outermost;
}

Canvas::Canvas() { sortingLayer = SortingLayer::Named("UI"); }

Vector2 Canvas::WorldToScreen(Vector2 point) const {
    // The outermost canvas decides, so a nested one's own worldSpace has no say. On a screen of
    // 1080 by 1920 pixels with 1.2 pixels to the unit, (100, 0) lands on pixel (660, 960).
    if (!Around(Object())->worldSpace) return point * PixelsPerUnit() + Screen::Current().Size() / 2.f;
    return Camera::Main() ? Camera::Main()->WorldToScreen(point) : point;
}

Vector2 Canvas::ScreenToWorld(Vector2 pixel) const {
    if (!Around(Object())->worldSpace) return (pixel - Screen::Current().Size() / 2.f) / PixelsPerUnit();
    return Camera::Main() ? Camera::Main()->ScreenToWorld(pixel) : pixel;
}

// Stays set until the canvas is destroyed, not just disabled. So a canvas that is switched off
// keeps its subtree out of the drawing of the canvas around it.
void Canvas::OnCreated() { RectTransform::Require(Object()).parts.canvas = this; }

void Canvas::OnEnabled() {
    Renderer::OnEnabled();
    Canvases::Current().all.push_back(this);
    PointerRouter::Current();
    if (CoversScreen()) FitToScreen();
}

void Canvas::OnDisabled() {
    Renderer::OnDisabled();
    std::erase(Canvases::Current().all, this);
}

void Canvas::OnDestroyed() {
    if (RectTransform* rectangle = RectTransform::Of(Object())) rectangle->parts.canvas = nullptr;
}

void Canvas::FitToScreen() {
    RectTransform& rectangle = RectTransform::Require(Object());
    rectangle.anchors = {};
    rectangle.pivot = Vector2(0.5f);
    rectangle.sizeDelta = ScreenSize();
    Object().layer = ObjectLayer::UI;
    Object().SetPosition({});
}

void Canvas::Draw(Painter& painter) {
    const Affine toWorld = painter.transform;
    Shade shade = ShadeAround(Object());
    shade.alpha *= painter.opacity;
    DrawTree(painter, Object(), toWorld, shade);
    // The painter keeps the grey of the last object drawn, which would otherwise carry over to
    // whatever it draws next.
    painter.SetGrey(0);
}

Canvases::Canvases(Frame& frame) {
    subscriptions += frame.LayoutEvent.Subscribe([this] { LayOutNow(); });
    subscriptions += Screen::Current().ResizedEvent.Subscribe([this] { LayOutNow(); });
}

Canvases& Canvases::Current() { return Frame::Current().Room<Canvases>(); }

void Canvases::LayOutNow() {
    // By index: who hears of a changed size may switch canvases.
    for (std::size_t i = 0; i < all.size(); ++i) {
        SceneObject& object = all[i]->Object();
        if (Canvas::Around(object) != all[i]) continue;
        // The orthographic size is half the visible height: 1600 units of screen height give 800.
        if (!all[i]->worldSpace) InterfaceCamera().orthographicSize = Canvas::ScreenSize().y / 2;
        RectTransform& root = RectTransform::Require(object);
        root.Place();
        // Taken before the layout, so that a canvas is laid out until that changes nothing any more.
        LayoutInputs inputs;
        RectTransform::NoteInputs(object, inputs);
        // Stores the new hash even when it is about to lay out, so a second call with the same
        // inputs, as after a resize, costs only the hashing.
        if (std::exchange(all[i]->laidOutInputs, inputs.hash) == inputs.hash) continue;
        ++layoutCount;
        root.RebuildLayout();
    }
}

SceneObject* Canvases::ObjectAt(Vector2 screenPoint) const {
    SceneObject* topmost = nullptr;
    std::vector<int> highest;
    for (const Canvas* canvas : all) {
        SceneObject& root = canvas->Object();
        if (!ShadeAround(root).blocksPointer) continue;
        SceneObject* hit =
            HitInTree(root, root.LocalToWorld(), canvas->ScreenToWorld(screenPoint), Canvas::Around(root)->worldSpace);
        if (!hit) continue;
        // Strictly greater, so between equal places the canvas that was enabled first keeps the
        // hit.
        if (std::vector<int> place = PlaceInOrder(*canvas); place > highest) {
            highest = std::move(place);
            topmost = hit;
        }
    }
    return topmost;
}

Camera& Canvases::InterfaceCamera() {
    if (camera) return *camera;
    SceneObject& object = Frame::Current().Root().AddChild("UICamera");
    // Switched off during the set-up, so that the camera goes live only with its depth, mask and
    // size in place.
    object.SetActive(false);
    camera = &object.Add<Camera>();
    camera->depth = interfaceDepth;
    camera->cullingMask = ObjectLayer::interfaceMask;
    camera->orthographicSize = Canvas::ScreenSize().y / 2;
    object.SetActive(true);
    return *camera;
}

void SafeArea::OnLateUpdate() {
    const Screen& screen = Screen::Current();
    // Anchors are fractions of the screen: a safe area that ends at 1900 of 2000 pixels gives an
    // upper anchor of 0.95.
    Rectangle().anchors = {screen.SafeArea().min / screen.Size(), screen.SafeArea().max / screen.Size()};
}
