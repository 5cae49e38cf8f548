/*
 * Each component here drives its own object and none calls another. Orbit and repeat work out
 * their state from the engine clock alone, so they store no progress and cannot drift. The island
 * is laid once on creation, and the keepers are created once and then moved from clip to clip. The
 * view and the captures work in the late update.
 */
#include "engine/core/Clock.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/render/TileMap.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "engine/render/text/TextRenderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/CanvasShader.h"

// What moves on the pages about drawing.
namespace {

float Seconds() { return static_cast<float>(clocks.engine.value); }

// Keeps all of a page of 1600 x 900 units of art in sight.
class GalleryWholeView : public Component {
public:
    void OnLateUpdate() override {
        // The size is half the height in sight. On a 16:9 screen 450 is enough; at 4:3 the width
        // needs 800 / 1.333 = 600, so the larger value wins and there is room to spare above and
        // below.
        Object().Get<Camera>()->orthographicSize = std::max(450.f, 800 / Screen::Current().Aspect()) / artPerUnit;
    }
};
COMPONENT(GalleryWholeView)

// Goes round its parent, and is in front of what stands higher on the screen.
class GalleryOrbit : public Component {
public:
    Vector2 radii{1};
    float speed = 1;
    FIELDS(GalleryOrbit, radii, speed)

    void OnUpdate() override {
        const Vector2 place = radii * Vector2(std::cos(speed * Seconds()), std::sin(speed * Seconds()));
        Object().localPosition = {place, 0};
        // The order falls as y rises: y = 0.5 gives -50 and y = -0.5 gives 50. The factor keeps
        // places a hundredth of a unit apart distinct after rounding.
        if (auto* group = Object().Get<SortingGroup>()) group->sortingOrder = RoundToInt(-100 * place.y);
    }
};
COMPONENT(GalleryOrbit)

// Has letters appear one by one, or a shine cross an image, again and again.
class GalleryRepeat : public Component {
public:
    void OnUpdate() override {
        // The share runs from 0 to 1.5 in three seconds. It reaches 1 after two, which leaves a
        // second in which the whole text stands before it starts again.
        const float share = std::fmod(Seconds(), 3.f) / 2;
        if (auto* text = Object().Get<TextRenderer>())
            text->visibleLetters = RoundToInt(share * text->Layout().LetterCount());
        // A share of 0 puts the edge at -0.2 and a share of 1 at 1.2, so the shine starts before
        // the image and leaves it completely.
        if (auto* shine = Object().Get<CanvasShaderShining>()) shine->edgePosition = share * 1.4f - 0.2f;
    }
};
COMPONENT(GalleryRepeat)

// Lays an island from rows of letters into three tile maps.
class GalleryIsland : public Component {
public:
    std::vector<std::string> rows;
    OrderedMap<std::string, Sprite> legend;
    Ref<TileMap> sides, ground, edges;
    FIELDS(GalleryIsland, rows, legend, sides, ground, edges)

    void OnCreated() override {
        for (int y = 0; y < std::ssize(rows); ++y)
            for (int x = 0; x < std::ssize(rows[y]); ++x) {
                if (!IsLand(x, y)) continue;
                const Color chess = (x + y) % 2 ? Color{0.957f, 0.969f, 0.933f} : Color{};
                ground->SetTile({x, y},
                                {.sprite = legend[rows[y].substr(x, 1)], .color = chess, .flipX = x * y % 3 == 1});
                // The side is needed only where the island ends towards smaller x or y, since a
                // neighbour there would cover it.
                if (!IsLand(x - 1, y) || !IsLand(x, y - 1)) sides->SetTile({x, y}, {"side"});
                // Of the cells at that border, only those written as a dot get an edge.
                if (rows[y][x] == '.' && !IsLand(x, y - 1)) edges->SetTile({x, y}, {"edge-bottom"});
            }
    }

private:
    bool IsLand(int x, int y) const {
        // The bounds are tested before the letter is read, so neighbours outside the map count as
        // water, and rows may differ in length.
        return y >= 0 && y < std::ssize(rows) && x >= 0 && x < std::ssize(rows[y]) && rows[y][x] != ' ';
    }
};
COMPONENT(GalleryIsland)

// Every species at every age. All clips are being played, and each keeper goes on to the next after two seconds or
// more.
class GalleryKeepersPage : public Component {
public:
    void OnCreated() override {
        clips = KeeperRenderer::AllClips();
        const std::vector<Symbol> species = KeeperRenderer::AllSpecies();
        for (int age = 1; age <= 3; ++age)
            for (int column = 0; column < std::ssize(species); ++column) {
                SceneObject& object = Template::Get("GalleryActor").Instantiate(Object());
                // Columns are centred on the page: five species stand from -4.6 to 4.6. The ages
                // 1, 2 and 3 stand at heights 1.95, -1 and -3.95.
                object.localPosition = {(column - (species.size() - 1) / 2.f) * 2.3f, 4.9f - 2.95f * age, 0};
                KeeperRenderer& keeper = *object.Get<KeeperRenderer>();
                keeper.species = species[column];
                keeper.age = age;
                // The right half is turned the other way, so the two halves mirror each other.
                if (object.localPosition.x > 0) keeper.angle *= -1;
                // The count before the insertion is the actor's first clip, so neighbours start
                // with different ones.
                actors.push_back({&keeper, object.FirstInTree<TextRenderer>(), actors.size()});
                PlayNext(actors.back());
            }
    }

    void OnUpdate() override {
        for (Actor& actor : actors)
            if (actor.keeper->ClipTime() > std::max(2.f, KeeperRenderer::ClipLength(actor.keeper->clip)))
                PlayNext(actor);
    }

private:
    struct Actor {
        Ref<KeeperRenderer> keeper;
        Ref<TextRenderer> caption;
        std::size_t nextClip;
    };

    void PlayNext(Actor& actor) const {
        // The counter only grows and is wrapped here: with 10 clips, 12 plays clip 2. The list
        // must not be empty.
        actor.keeper->Play(clips[actor.nextClip++ % clips.size()]);
        actor.caption->text = actor.keeper->clip.Text();
    }

    std::vector<Symbol> clips;
    std::vector<Actor> actors;
};
COMPONENT(GalleryKeepersPage)

// Takes three pictures every second and shows them in its frames.
class GalleryCapturePage : public Component {
public:
    Ref<SceneObject> frames;
    Ref<SpriteRenderer> sharp, blurred, portrait;
    Ref<Camera> portraitCamera;
    FIELDS(GalleryCapturePage, frames, sharp, blurred, portrait, portraitCamera)

    void OnLateUpdate() override {
        if (clocks.engine < next) return;
        // Counted from now and not from the moment that was due, so a long pause is followed by
        // one capture and not by several.
        next = clocks.engine + 1;
        // The frames are hidden until all three pictures are taken; otherwise each screen capture
        // would contain the pictures before it.
        frames->SetActive(false);
        textures[0].CaptureScreen();
        textures[1].CaptureScreen(Texture::Blur::Yes);
        textures[2].Render(*portraitCamera, {400, 225}, 1u << ObjectLayer::Keepers);
        frames->SetActive(true);
        sharp->sprite = Sprite(textures[0]);
        blurred->sprite = Sprite(textures[1]);
        portrait->sprite = Sprite(textures[2]);
    }

private:
    // In order: the sharp screen, the blurred screen and the portrait.
    Texture textures[3];
    EngineMoment next;
};
COMPONENT(GalleryCapturePage)

}  // namespace
