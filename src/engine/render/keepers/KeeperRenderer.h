#pragma once

#include "engine/content/AssetName.h"
#include "engine/core/Clock.h"
#include "engine/render/Look.h"
#include "engine/render/Renderer.h"
#include "engine/render/keepers/KeeperModel.h"

namespace NameKind {
inline constexpr char keeperSpecies[] = "species of keeper";
inline constexpr char keeperClip[] = "clip of a keeper";
}  // namespace NameKind

using KeeperSpeciesName = AssetName<NameKind::keeperSpecies>;
using KeeperClipName = AssetName<NameKind::keeperClip>;

// A keeper: a small 3D model with its feet at the object's origin, sorted like any sprite. It has no shadow of its own.
// Species and clips are those of content/keepers. Clips run on engine time, with or without a window.
class KeeperRenderer : public Renderer {
public:
    KeeperSpeciesName species;
    int age = 1;                 // 1 hatchling, 2 young, 3 grown
    float angle = 32;            // degrees from facing the player; above 0 it looks to the right
    KeeperModel::Glance glance;  // at the player, on top of the clip
    float unit = 0.8f;           // world units for one of the model; a grown keeper is nearly two of these high
    Look look;
    KeeperClipName clip = "idle";  // what plays; a template may choose the first

    // Blends over from the pose it has. A clip that does not loop stays at its end.
    void Play(Symbol next, float fadeSeconds = 0.15f, float fromSecond = 0);
    // Holds the clip at this second, for callers that keep the time themselves.
    void Show(Symbol next, float second, float fadeSeconds = 0.15f);
    float ClipTime() const;
    bool IsClipOver() const;

    static float ClipLength(Symbol clip);  // 0 when there is no such clip
    static bool ClipLoops(Symbol clip);
    static std::vector<Symbol> AllClips();
    static std::vector<Symbol> AllSpecies();

    // How far the clip has carried it from the origin, for what goes along.
    Vector2 Displacement() const;

    void OnCreated() override;
    void Draw(Painter& painter) override;
    std::optional<Rect> LocalBounds() const override;

    FIELDS(KeeperRenderer, Inherited<Sorted>(*this), species, age, angle, unit, look, clip)

private:
    void FadeTo(Symbol next, float fadeSeconds);
    KeeperPose Pose(int bones = KeeperPose::maxBones) const;  // of the first bones
    Vector2 DisplacementIn(const KeeperPose& pose) const;

    EngineMoment started;
    std::optional<float> heldAt;
    Symbol previous;
    float previousTime = 0;
    EngineMoment fadeStarted;
    float fadeLength = 0;
};
