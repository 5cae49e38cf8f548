/*
 * The board builds its scenery once, on creation: first the cells, then the things on them, all
 * through Add, which turns half cells into a position and a drawing order. The framing then works
 * in every late update, fitting the camera to the canvas height and the sea to the camera. Nothing
 * here reacts to the player except through the zoom, which the framing keeps.
 */
#include "engine/core/ComponentClass.h"
#include "engine/input/TouchCamera.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Canvas.h"

// The scenery behind the gallery's screens: only pictures, with no game in them.
namespace {

// A square island: grass in front, then dry land, then mist. Places are counted in half cells, across and up.
class GalleryBoard : public Component {
public:
    struct Thing {
        Sprite sprite;
        int across = 0, up = 0;
        FIELDS(Thing, sprite, across, up)
    };

    std::vector<Thing> things;
    FIELDS(GalleryBoard, things)

    void OnCreated() override {
        for (int x = 0; x < side; ++x)
            for (int y = 0; y < side; ++y) AddCell(x, y);
        for (const auto& [sprite, across, up] : things) {
            Add("shadow", {across, up}, "Floor").Object().localScale = Vector3(0.8f);
            SpriteRenderer& thing = Add(sprite, {across, up}, "Content");
            if (up >= firstDryRow) thing.look = {{0.95f, 0.93f, 0.84f}, {0.07f, 0.04f, 0.03f}, 0.52f};
        }
    }

private:
    static constexpr int side = 11, frontRow = -6, firstDryRow = 7, firstMistRow = 9;

    void AddCell(int x, int y) {
        // Turns the square by 45 degrees: cell (0, 0) is the front corner at (0, -6), (10, 0) the
        // right one at (10, 4) and (10, 10) the back one at (0, 14).
        const Vector2Int place{x - y, x + y + frontRow};
        // Computed from the cell and not drawn at random, so the garden is the same in every run.
        // A 4 gives variant "-2", since 4 % 3 = 1, and flips it.
        const int dice = (x * 7 + y * 13 + x * y) % 6;
        constexpr const char* variants[] = {"", "-2", "-3"};
        const char* state = place.y < firstDryRow ? "normal" : "dry";
        SpriteRenderer& ground =
            Add(Symbol(fmt::format("ground-grass-{}{}", state, variants[dice % 3])), place, "Ground");
        ground.flipX = dice > 2;
        if ((x + y) % 2 == 1) ground.color = {0.957f, 0.969f, 0.933f};

        if (x == 0 || y == 0) Add("side", place, "EnvironmentBack");
        if (x == 0) Add("edge-left", place, "EnvironmentFront");
        if (y == 0) Add("edge-bottom", place, "EnvironmentFront");
        if (place.y < firstMistRow) return;
        SceneObject& mist = Add(Symbol(fmt::format("mist-{}", dice + 1)), place, "Content").Object();
        mist.localScale = Vector3((x + 2 * y) % 3 == 0 ? 1.35f : 1);
        // Only the picture is raised; the drawing order set in Add still follows the cell.
        mist.localPosition.y += 0.65f;
    }

    SpriteRenderer& Add(Sprite sprite, Vector2Int place, std::string_view layer) {
        SceneObject& object = Object().AddChild(sprite.ToText());
        object.localPosition = {Vector2(place) * Vector2(60, 36) / artPerUnit, 0};
        auto& renderer = object.Add<SpriteRenderer>();
        renderer.sprite = sprite;
        renderer.sortingLayer = SortingLayer::Named(layer);
        // What stands further down is drawn in front: the front corner has order 6, the back one
        // -14.
        renderer.sortingOrder = -place.y;
        return renderer;
    }
};
COMPONENT(GalleryBoard)

// On the camera: shows the island as large beside the interface on every screen, with sea all around it.
class GalleryFraming : public Component {
public:
    void OnCreated() override {
        if (TouchCamera* touch = Object().Get<TouchCamera>()) {
            touch->boundaryMin = {-14, -8};
            touch->boundaryMax = {14, 12};
        }
        // Sets camera and sea at once, without waiting for the first late update.
        OnLateUpdate();
    }

    void OnLateUpdate() override {
        Camera& camera = *Object().Get<Camera>();
        const float height = Canvas::ScreenSize().y;
        // Scaling the present size, not setting a fixed one, keeps the player's zoom. When the
        // height grows from 1000 to 1200, a size of 5 becomes 6; while it stays the same, the
        // factor is 1.
        camera.orthographicSize *= height / std::exchange(framedHeight, height);
        constexpr float spare = 1.2f;  // the player may zoom out after this
        // The view is read after the size has changed, so the sea fits this frame. The sea must be
        // the first sprite under the camera.
        Object().FirstInTree<SpriteRenderer>()->size = camera.View().Size() * spare;
    }

private:
    float framedHeight = Screen::shorterSideInUnits;
};
COMPONENT(GalleryFraming)

}  // namespace
