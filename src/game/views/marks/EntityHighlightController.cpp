#include "game/views/marks/EntityHighlightController.h"

#include "engine/core/ComponentClass.h"
#include "framework/utils/EnumTools.h"
#include "game/core/components/MergeComponents.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {
namespace {

constexpr float fadeSeconds = 0.12f;
constexpr float smallest = 0.7f;  // of its size, when it begins to show

Symbol TemplateOf(HighLightShape shape) { return Symbol("Highlight_" + Orvalib::EnumTools::NameOf(shape)); }

}  // namespace

COMPONENT(GameEntityHighlight)
WORLD_CONTROLLER(EntityHighlightController)

void GameEntityHighlight::Show(HighLightType shown, Vector2Int footprint) {
    type = shown;
    const bool large = footprint != Vector2Int(1) && largeSprites.Contains(shown);
    spriteRenderer->sprite = large ? largeSprites[shown] : sprites[shown];
    // The diamond around w by h cells is as wide as that around (w + h) / 2 of them both ways.
    const float cells = static_cast<float>(footprint.x + footprint.y) / 2;
    spriteRenderer->size = spriteRenderer->sprite.Size() / artPerUnit * (large ? cells / 2 : 1);
    if (!cross) return;
    cross->SetEnabled(shown == HighLightType::WrongLocation);
    cross->size = cross->sprite.Size() / artPerUnit * cells;
}

void GameEntityHighlight::OnLateUpdate() {
    SetPresence(Clamp01(presence + (type ? 1 : -1) * static_cast<float>(clocks.engineDelta) / fadeSeconds));
    if (!type && presence == 0) return RemoveToPool();
    spriteRenderer->Object().localScale = Vector3(Lerp(smallest, 1.f, presence * (2 - presence)));
    const GameEntityView* view = aroundBody && Root().Target() ? Root().Target()->view->View() : nullptr;
    const std::optional<Rect> seen = view ? view->AirborneBounds() : std::nullopt;
    if (!seen) return;
    spriteRenderer->size = seen->Size();
    spriteRenderer->Object().SetPosition({seen->Center(), 0});
}

void GameEntityHighlight::Reset() {
    EffectView::Reset();
    type.reset();
    SetPresence(0);
}

void GameEntityHighlight::SetPresence(float value) {
    spriteRenderer->color.a = presence = value;
    if (cross) cross->color.a = value;
}

GameEntityHighlight* EntityHighlightController::Find(const GameEntity& entity) const {
    const Ref<GameEntityHighlight>* entry = entityHighLights.Find(&entity);
    return entry && *entry && (*entry)->Root().Target() == &entity ? entry->Get() : nullptr;
}

void EntityHighlightController::HighLightEntity(GameEntity& entity, HighLightType type) {
    if (entity.destroyed) return;
    const Symbol shape =
        TemplateOf(entity.layerInteraction->LayerChild() ? HighLightShape::Ground : HighLightShape::Air);
    GameEntityHighlight* highlight = Find(entity);
    if (highlight && highlight->Object().name != shape.Text()) std::exchange(highlight, nullptr)->Hide();
    if (!highlight) highlight = Take<GameEntityHighlight>(shape);
    if (!highlight) return;
    highlight->Show(type, entity.layerInteraction->size);
    highlight->Root().SetTarget(&entity);
    entityHighLights[&entity] = highlight;
}

void EntityHighlightController::HighLightEntity(const Entities& entities, HighLightType type) {
    for (GameEntity* entity : entities) HighLightEntity(*entity, type);
}

void EntityHighlightController::Select(GameEntity& entity) {
    HighLightEntity(entity, entity.Get<Mergeable>() ? HighLightType::Mergeable : HighLightType::NonMergeable);
}

std::optional<HighLightType> EntityHighlightController::HighLightOf(const GameEntity& entity) const {
    const GameEntityHighlight* highlight = Find(entity);
    return highlight ? highlight->Type() : std::nullopt;
}

void EntityHighlightController::RemoveHighLight(const GameEntity& entity) {
    if (GameEntityHighlight* highlight = Find(entity)) highlight->Hide();
}

void EntityHighlightController::RemoveHighLight(HighLightType type) {
    for (auto [entity, highlight] : entityHighLights)
        if (!highlight || highlight->Root().Target() != entity) entityHighLights.Remove(entity);
        else if (highlight->Type() == type) highlight->Hide();
}

GameEntityHighlight* EntityHighlightController::HighLightCell(Cell cell) {
    auto* highlight = Take<GameEntityHighlight>(TemplateOf(HighLightShape::Ground));
    if (!highlight) return nullptr;
    highlight->Show(HighLightType::ReadyToMerge, Vector2Int(1));
    highlight->Root().SetPosition(cell);
    return highlight;
}

}  // namespace Game
