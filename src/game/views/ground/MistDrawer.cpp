#include "game/views/ground/MistDrawer.h"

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
#include "game/land/MistController.h"
#include "game/views/SortingControllers.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/ViewComponent.h"
#include "game/views/sound/SoundManager.h"
#include "game/worlds/GameStageController.h"

namespace Game {

COMPONENT(MistView)
COMPONENT(MistDrawer)

// Over what stands in its own row, under the next row.
static constexpr int mistOrderOffset = 8;
// Seconds. Cells melt too fast for each to be heard.
static constexpr double meltSoundGap = 0.22;

void MistView::Shape(Cell cell, float depth) {
    Random dice(std::hash<Cell>()(cell));
    const Vector3 ground = IsometricWorld::current->GridToGlobal(Vector3(cell));
    Object().SetPosition(ground);
    if (!billow || viewParts.empty()) return;

    billow->sortingOrder = Sorting2DController::GetOrder(ground) + mistOrderOffset + sortingOffset;
    billow->sprite = viewParts[dice.Range(0, static_cast<int>(viewParts.size()))];
    billow->flipX = viewParts.size() > 1 && dice.Value() < 0.5f;
    billow->Object().localPosition = Vector3(dice.Range(-9.f, 9.f), 30 * depth - 14, 0) / artPerUnit;
    billow->Object().localScale = Vector3(dice.Range(0.72f, 0.8f) + 0.46f * depth);
}

void MistView::DriftFrom(Vector3 heart) {
    const Vector3 away = Object().Position() - heart;
    if (!billow || away == Vector3()) return;
    Tween::LocalMove(billow->Object(), billow->Object().localPosition + glm::normalize(away) * drift, driftTime)
        .SetEase(Ease::OutSine);
}

int MistView::GetSortingOrder() const { return billow ? billow->sortingOrder : 0; }
void MistView::SetLocked(bool locked) { RequireComponent<EntityMaterialProxy>().IsLocked(locked); }

MistDrawer* MistDrawer::Current() {
    return GameStageController::current ? GameStageController::current->Object().FirstInTree<MistDrawer>() : nullptr;
}

MistView* MistDrawer::TryGetItem(Cell cell) const { return map.Contains(cell) ? map.Find(cell)->Get() : nullptr; }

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
    if (!name) return LogWarning("unable create mist view: {} #{}", cloud.mistName, cloud.mistIndex);
    MistView& view = Template::Get(*name).Instantiate<MistView>(Object());
    view.Object().name = "MistView " + cloud.mistName;
    view.Object().SetActive(layer->IsMistVisible());
    if (const std::vector<Sprite>* own = palettes.Find(cloud.mistName); own && !own->empty())
        view.viewParts = {(*own)[std::max(cloud.mistIndex, 0) % own->size()]};
    view.Shape(cloud.cell, 0);
    map[cloud.cell] = &view;
    unshaped.push_back(cloud.cell);
}

void MistDrawer::OnLateUpdate() {
    for (const Cell cell : unshaped) {
        const MistLayer::Cloud* cloud = layer ? layer->Clouds().Find(cell) : nullptr;
        if (!cloud) continue;
        int around = 0;
        for (int i = 0; i < 9; ++i) {
            const MistLayer::Cloud* other = layer->Clouds().Find(cell + Cell(i / 3 - 1, i % 3 - 1, 0));
            around += other && other->mistName == cloud->mistName;
        }
        TryGetItem(cell)->Shape(cell, static_cast<float>(around) / 9);
    }
    unshaped.clear();
}

Routine MistDrawer::Melt(Cell cell) {
    const Ref view = TryGetItem(cell);
    if (!view) co_return;
    const Ref burst =
        mistParticlesPrefab.IsEmpty()
            ? nullptr
            : Template::Get(mistParticlesPrefab).Instantiate(view->Object()).FirstInTree<ParticleSystem>();
    const Ref player = &view->RequireComponent<ClipPlayer>();
    player->Play();
    if (const MistGenerator* mist = GameManager::current->mistController->TryGetMistGeneratorByCell(cell))
        view->DriftFrom(mist->entity->WorldPosition());
    if (clocks.engine >= nextMeltSound) {
        nextMeltSound = clocks.engine + meltSoundGap;
        SoundManager::playSfx(Sfx::sfx_terrain_open_tile, Vector3(cell));
    }
    co_await Until([&] { return !player || !player->IsPlaying(); });
    if (TryGetItem(cell) == view.Get()) map.Remove(cell);
    co_await Until([&] { return !burst || !burst->IsAlive(); });
    if (view) view->Object().Destroy();
}

void MistDrawer::SetVisible(bool visible) {
    for (const auto [cell, view] : map) view->Object().SetActive(visible);
}

}  // namespace Game
