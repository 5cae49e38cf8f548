/*
 * Shows the clouds of the mist layer as views, one to a cell, and melts them away when the layer
 * drops them. OnStart subscribes to the layer and then adds the clouds that are already there. Add
 * places a view in its lowest shape and queues its cell; the next late update shapes it again,
 * when its neighbours are known. Melt runs as a routine across many frames, so a cell can get a
 * new view while the old one is still fading; `map` holds the latest.
 */
#include "game/views/ground/MistDrawer.h"

#include "app/assets/ResourcesProvider.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Template.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/IsometricWorld.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/MistController.h"
#include "game/stage/GameStageController.h"
#include "game/views/SortingControllers.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/ground/MistViewPartFactory.h"
#include "game/views/sound/SoundManager.h"

namespace Game {

COMPONENT(MistView)
COMPONENT(MistDrawer)

// Over what stands in its own row, under the next row.
static constexpr int mistOrderOffset = 8;
// Seconds. Cells melt too fast for each to be heard.
static constexpr double meltSoundGap = 0.22;

// The dice are seeded with the cell, so a second call picks the same picture, flip and offset, and
// only `depth` and `inward` make a difference. Adding or reordering draws changes how the mist
// looks everywhere.
void MistView::Shape(Cell cell, float depth, Vector2 inward) {
    Random dice(std::hash<Cell>()(cell));
    const Vector3 ground = IsometricWorld::current->GridToGlobal(Vector3(cell));
    Object().SetPosition(ground);
    if (!billow || viewParts.empty()) return;

    // The order comes from the ground and not from the raised billow, so height does not move it
    // into another row.
    billow->sortingOrder = Sorting2DController::GetOrder(ground) + mistOrderOffset + sortingOffset;
    billow->sprite = viewParts[dice.Range(0, static_cast<int>(viewParts.size()))];
    // A sole picture is never mirrored.
    billow->flipX = viewParts.size() > 1 && dice.Value() < 0.5f;
    // Deeper mist stands higher: the offset goes from -14 at depth 0 to 12 at depth 1, divided by
    // artPerUnit. `inward` then pulls the billow half its length towards its neighbours.
    billow->Object().localPosition = Vector3(dice.Range(-6.f, 6.f), 26 * depth - 14, 0) / artPerUnit +
                                     Vector3(IsometricWorld::current->OffsetGridToGlobal(0.5f * inward), 0);
    // From about 0.6 at depth 0 to about 1.12 at depth 1.
    billow->Object().localScale = Vector3(dice.Range(0.56f, 0.64f) + 0.52f * depth);
}

void MistView::Tint(Color color, float seconds) {
    if (!billow) return;
    // A fade that is still running would overwrite the new colour.
    Tween::KillAll(*billow);
    if (seconds == 0) billow->look.color = color;
    else Tween::Value(*billow, billow->look.color, color, seconds, [this](Color now) { billow->look.color = now; });
}

// Lifts the parent of the billow, so the hop does not disturb the billow's own position, which
// Shape and DriftFrom set. Up and back take 0.16 seconds each.
void MistView::Hop(float delay) {
    if (!billow) return;
    SceneObject& bank = *billow->Object().Parent();
    const auto lift = [&bank](float height) { bank.localPosition.y = height; };
    Tween::Sequence(*this).Insert(delay, Tween::Value(*this, 0.f, 0.22f, 0.16f, lift).SetLoops(2, LoopType::Yoyo));
}

void MistView::DriftFrom(Vector3 heart) {
    const Vector3 away = Object().Position() - heart;
    // A view right at the heart has no direction to drift in, and a zero vector cannot be
    // normalized.
    if (!billow || away == Vector3()) return;
    Tween::LocalMove(billow->Object(), billow->Object().localPosition + glm::normalize(away) * drift, driftTime)
        .SetEase(Ease::OutSine);
}

int MistView::GetSortingOrder() const { return billow ? billow->sortingOrder : 0; }
void MistView::SetLocked(bool locked) { RequireComponent<EntityMaterialProxy>().IsLocked(locked); }

MistDrawer* MistDrawer::Current() {
    return GameStageController::current ? GameStageController::current->Object().FirstInTree<MistDrawer>() : nullptr;
}

// Null for a cell without a view, which includes clouds whose type has no template.
MistView* MistDrawer::TryGetItem(Cell cell) const { return map.Contains(cell) ? map.Find(cell)->Get() : nullptr; }

Color MistDrawer::TintOf(const std::string& mistName) const {
    return tints.Contains(mistName) ? *tints.Find(mistName) : Color();
}

// Mist that is not offered yet has its tint multiplied by `waitingShade`.
Color MistDrawer::ColorOf(const std::string& mistName) const {
    return offered.Contains(mistName) ? TintOf(mistName) : TintOf(mistName) * waitingShade;
}

void MistDrawer::SetOffered(const std::string& mistName) {
    offered[mistName] = true;
    // Before OnStart there are no views to fade; Add reads `offered` later and starts with the
    // right colour.
    if (!layer) return;
    for (const auto [cell, cloud] : layer->Clouds())
        if (MistView* view = TryGetItem(cell); view && cloud.mistName == mistName) view->Tint(ColorOf(mistName), 0.6f);
}

// A wave that runs outward: a cloud 5 cells from the heart hops after 5 * 0.06 = 0.3 seconds. It
// needs the layer, so it has to come after OnStart.
void MistDrawer::Ripple(const std::string& mistName, Cell heart) {
    constexpr float secondsPerCell = 0.06f;
    for (const auto [cell, cloud] : layer->Clouds())
        if (MistView* view = TryGetItem(cell); view && cloud.mistName == mistName)
            view->Hop(secondsPerCell * glm::distance(Vector3(cell), Vector3(heart)));
}

void MistDrawer::OnStart() {
    if (!GameManager::current) return;
    layer = GameManager::current->mistLayer;
    subscriptions += layer->MistAddedEvent.Subscribe([this](const MistLayer::Cloud& cloud) { Add(cloud); });
    subscriptions += layer->MistRemovedEvent.Subscribe([this](Cell cell) { StartRoutine(Melt(cell)); });
    subscriptions += layer->VisibilityChangedEvent.Subscribe([this](bool visible) { SetVisible(visible); });
    for (const auto [cell, cloud] : layer->Clouds()) Add(cloud);
    // The stage may have built its world before there was a billow to stand over.
    for (GameEntity* entity : GameManager::current->contentLayer->GetEntities())
        if (entity->view && entity->view->IsAboveMist()) SetSortingAboveMist(*entity);
}

void MistDrawer::Add(const MistLayer::Cloud& cloud) {
    const TemplateName* name = mistPrefabs.Find(cloud.mistType);
    const auto complain = [&] { LogWarning("unable create mist view: {} #{}", cloud.mistName, cloud.mistIndex); };
    if (!name) return complain();
    MistView& view = Template::Get(*name).Instantiate<MistView>(Object());
    view.Object().name = "MistView " + cloud.mistName;
    view.Object().SetActive(layer->IsMistVisible());
    // Pictures set in the template win over those of the palette.
    if (MistViewPartFactory* palettes = App::ResourcesProvider::MistViewPartFactory; view.viewParts.empty() && palettes)
        view.viewParts = palettes->PartsFor(cloud.mistName, cloud.mistIndex, cloud.mistType == MistType::Premium);
    // Only logged: the view stays in the map without a picture, so that it can still be found and
    // melted.
    if (view.viewParts.empty()) complain();
    // Clouds that are added later in the same frame may be neighbours, so the real depth has to
    // wait for OnLateUpdate.
    view.Shape(cloud.cell, 0);
    view.Tint(ColorOf(cloud.mistName), 0);
    map[cloud.cell] = &view;
    unshaped.push_back(cloud.cell);
}

void MistDrawer::OnLateUpdate() {
    for (const Cell cell : unshaped) {
        // The cloud may have been removed since it was queued.
        const MistLayer::Cloud* cloud = layer ? layer->Clouds().Find(cell) : nullptr;
        if (!cloud) continue;
        float around = 0;
        Vector2 sum{};
        // Looks at the 3x3 block for mist of the same name. The cell counts itself, so `around` is
        // at least 1 and the division below holds. Surrounded mist gets depth 1 and no pull. With
        // the column at x + 1 empty, 6 are left: depth 6/9, sum (-3, 0), and so inward (-0.5, 0),
        // away from the gap.
        for (int i = 0; i < 9; ++i) {
            const Cell step(i / 3 - 1, i % 3 - 1, 0);
            const MistLayer::Cloud* other = layer->Clouds().Find(cell + step);
            if (!other || other->mistName != cloud->mistName) continue;
            ++around;
            sum += Vector2(step);
        }
        TryGetItem(cell)->Shape(cell, around / 9, sum / around);
    }
    unshaped.clear();
}

Routine MistDrawer::Melt(Cell cell) {
    // A Ref, because the view can be destroyed during the waits below.
    const Ref view = TryGetItem(cell);
    if (!view) co_return;
    // The burst hangs under the view's object, which therefore has to stay until the particles
    // have died.
    const Ref burst =
        mistParticlesPrefab.IsEmpty()
            ? nullptr
            : Template::Get(mistParticlesPrefab).Instantiate(view->Object()).FirstInTree<ParticleSystem>();
    const Ref player = &view->RequireComponent<ClipPlayer>();
    player->Play();
    view->Tint(Color(), 0.15f);
    if (const MistGenerator* mist = GameManager::current->mistLayer->TryGetMistGeneratorByCell(cell))
        view->DriftFrom(mist->entity->WorldPosition());
    // With cells melting at 0, 0.1 and 0.25 seconds, the first and the third are heard.
    if (clocks.engine >= nextMeltSound) {
        nextMeltSound = clocks.engine + meltSoundGap;
        SoundManager::playSfx(Sfx::sfx_terrain_open_tile, Vector3(cell));
    }
    co_await Until([&] { return !player || !player->IsPlaying(); });
    // If mist has come back to this cell meanwhile, the map already holds its new view, which must
    // stay.
    if (TryGetItem(cell) == view.Get()) map.Remove(cell);
    co_await Until([&] { return !burst || !burst->IsAlive(); });
    if (view) view->Object().Destroy();
}

// Covers the views that exist now; Add asks the layer for those that come later.
void MistDrawer::SetVisible(bool visible) {
    for (const auto [cell, view] : map) view->Object().SetActive(visible);
}

}  // namespace Game
