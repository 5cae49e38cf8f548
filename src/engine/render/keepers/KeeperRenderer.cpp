/*
 * Poses a keeper by its clip and hands the result to the painter as a picture. Clips and models
 * are read when first asked for and then stay in a library shared by the keepers. The time within
 * a clip comes from the engine clock, counted from `started`, unless `heldAt` holds it. Play and
 * Show go through FadeTo, which notes the time reached in the old clip, so they may change
 * `started` and `heldAt` only after it. Draw and Displacement get their pose from Pose, which
 * blends the two clips while a fade lasts.
 */
#include "engine/render/keepers/KeeperRenderer.h"

#include <unordered_map>

#include "engine/content/Content.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/Painter.h"
#include "engine/render/keepers/KeeperClip.h"

COMPONENT(KeeperRenderer)

namespace {

constexpr int ageCount = 3;

// What was read of the package so far.
class KeeperLibrary {
public:
    static KeeperLibrary& Current() { return Frame::Current().Room<KeeperLibrary>(); }

    // One that is missing or damaged has no length and leaves the keeper at rest.
    const KeeperClip& Clip(Symbol name) {
        // The entry is made before anything is read, so a name that yields nothing stays as an
        // empty clip and is not looked up again.
        const auto [entry, isNew] = clips.try_emplace(name);
        if (const auto bytes = isNew ? Content::Current().Find("KeeperClip", name.Text()) : std::nullopt)
            Guard([&] { entry->second = KeeperClip(*bytes); });
        return entry->second;
    }

    // One that is missing or damaged has no bones.
    const KeeperModel& Model(Symbol species, int age, float pixelsPerUnit) {
        const auto [entry, isNew] = models.try_emplace(species);
        if (isNew) Guard([&] { Read(species, entry->second); });
        // Finds the first mesh whose limit is not below the scale: 50 gives the coarsest, 51 the
        // next, 101 the finest. This needs `meshes` in rising order of mostPixels.
        const auto mesh =
            std::ranges::lower_bound(KeeperModel::meshes, pixelsPerUnit, {}, &KeeperModel::Mesh::mostPixels);
        return entry->second[std::clamp(age, 1, ageCount) - 1][mesh - KeeperModel::meshes];
    }

private:
    using Models = std::array<std::array<KeeperModel, std::size(KeeperModel::meshes)>, ageCount>;

    // Reads all ages and meshes at once, straight into the entry. If one throws, those read before
    // it stay and the rest are left without bones.
    static void Read(Symbol species, Models& models) {
        if (!Content::Current().Find("KeeperSpecies", species.Text()))
            return LogError("There is no species of keeper named \"{}\"", species);
        for (int age = 1; age <= ageCount; ++age)
            for (KeeperModel* model = models[age - 1].data(); const KeeperModel::Mesh& mesh : KeeperModel::meshes)
                *model++ =
                    KeeperModel(Content::Current().Get("KeeperModel", KeeperModel::NameOf(species.Text(), age, mesh)));
    }

    // Growing an unordered_map does not move its elements, so references handed out earlier, and
    // the model pointer in a KeeperPicture, outlast later reads.
    std::unordered_map<Symbol, KeeperClip> clips;
    std::unordered_map<Symbol, Models> models;
};

std::vector<Symbol> NamesOfAssets(std::string_view type) {
    const std::vector<std::string> names = Content::Current().Names(type);
    return {names.begin(), names.end()};
}

}  // namespace

float KeeperRenderer::ClipLength(Symbol clip) { return KeeperLibrary::Current().Clip(clip).timing.length; }

bool KeeperRenderer::ClipLoops(Symbol clip) { return KeeperLibrary::Current().Clip(clip).timing.loops; }

std::vector<Symbol> KeeperRenderer::AllClips() { return NamesOfAssets("KeeperClip"); }

std::vector<Symbol> KeeperRenderer::AllSpecies() { return NamesOfAssets("KeeperSpecies"); }

void KeeperRenderer::OnCreated() { started = clocks.engine; }

void KeeperRenderer::Play(Symbol next, float fadeSeconds, float fromSecond) {
    FadeTo(next, fadeSeconds);
    // Starting at second 2 moves the start two seconds back, so ClipTime is 2 at once.
    started = clocks.engine + -fromSecond;
    heldAt.reset();
}

void KeeperRenderer::Show(Symbol next, float second, float fadeSeconds) {
    // Callers may pass a new second every frame. A fade for the same clip would begin anew with
    // each call.
    if (next != clip) FadeTo(next, fadeSeconds);
    heldAt = second;
}

void KeeperRenderer::FadeTo(Symbol next, float fadeSeconds) {
    previousTime = ClipTime();
    previous = std::exchange(clip, next);
    fadeStarted = clocks.engine;
    fadeLength = fadeSeconds;
}

float KeeperRenderer::ClipTime() const { return heldAt.value_or(static_cast<float>(clocks.engine - started)); }

bool KeeperRenderer::IsClipOver() const { return !ClipLoops(clip) && ClipTime() >= ClipLength(clip); }

KeeperPose KeeperRenderer::Pose(int bones) const {
    KeeperLibrary& library = KeeperLibrary::Current();
    KeeperPose pose = library.Clip(clip).At(ClipTime(), angle, bones);
    const float faded = static_cast<float>(clocks.engine - fadeStarted);
    // The old clip runs on while it fades. With a fade of 0.15 seconds, both poses count half
    // after 0.075. A length of zero skips the blend and so its division.
    if (faded < fadeLength)
        pose = library.Clip(previous)
                   .At(previousTime + faded, angle, bones)
                   .MixedWith(pose, glm::smoothstep(0.f, fadeLength, faded));
    return pose;
}

Vector2 KeeperRenderer::DisplacementIn(const KeeperPose& pose) const {
    return Vector2(pose.At(0, BoneMove::Side) * (angle < 0 ? -1 : 1), pose.At(0, BoneMove::Lift)) * unit;
}

Vector2 KeeperRenderer::Displacement() const { return DisplacementIn(Pose(1)); }

void KeeperRenderer::Draw(Painter& painter) {
    // Pixels for one unit of the model: 100 for a world unit times a `unit` of 0.8 makes 80, which
    // takes the middle mesh.
    const KeeperModel& model = KeeperLibrary::Current().Model(species, age, painter.PixelsPerUnit() * unit);
    if (model.bones.empty()) return;
    const KeeperPose pose = Pose();
    KeeperPicture picture{this, &model, model.PlaceBones(pose, angle, glance), angle < 0};

    constexpr float width = KeeperPicture::width;
    // PlaceBones leaves out the moves of the first bone, so the square is shifted by them here.
    const Vector2 feet(width / 2, KeeperPicture::below), corner = DisplacementIn(pose) - feet * unit;
    const Rect extent = model.Extent(picture.places);
    picture.rect = {corner, corner + width * unit};
    picture.ink = {(extent.min + feet) / width, (extent.max + feet) / width};
    painter.DrawKeeper(picture, look);
}

std::optional<Rect> KeeperRenderer::LocalBounds() const {
    return Rect{Vector2(-1.3f, -0.4f) * unit, Vector2(1.3f, 2.6f) * unit};
}
