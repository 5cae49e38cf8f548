/*
 * Shows a board entity inside a UI rectangle, and fills the texts around it. The pooled view hangs
 * under a stand, an extra child object whose scale and position fit the figure into the frame. It
 * is created when an entity is set while it can be shown, or else in Subscribe. From then on size
 * changes call Fit and the style setters call ApplyStyle; both do nothing without a view.
 * UiEntityInfoView passes its type to such a view and writes name, level, description and rarity
 * beside it.
 */
#include "ui/features/UiEntityView.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/assets/ViewPoolManager.h"
#include "app/localization/PVLoc.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/tools/LayerUtils.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/Figure.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "game/views/keepers/LookAtUserController.h"
#include "ui/features/RarityViews.h"

using namespace App;
using namespace Game;

namespace UI {
namespace {

constexpr Color translucentTint{252 / 255.f, 237 / 255.f, 179 / 255.f, 76 / 255.f};
constexpr const char* standName = "entity";

}  // namespace

COMPONENT(UiEntityView)
COMPONENT(LookAtCameraUiEntityView)
COMPONENT(UiEntityInfoView)

GameEntityView* UiEntityView::View() const { return static_cast<GameEntityView*>(view.Get()); }

void UiEntityView::SetEntity(EntityType type) {
    if (std::exchange(entity, type) == type) return;
    if (view) View()->RemoveToPool();
    view = {};
    if (CanShow()) UpdateView();
}

void UiEntityView::SetGrayscale(bool value) {
    if (std::exchange(grayscale, value) != value) ApplyStyle();
}

void UiEntityView::SetTranslucent(bool value) {
    if (std::exchange(translucent, value) != value) ApplyStyle();
}

void UiEntityView::PlayAnimation(const EntityViewAnimation& animation) {
    if (!IsSubscribed()) waitingAnimation = std::make_shared<EntityViewAnimation>(animation);
    else if (view) View()->EntityTweenAnimator().Play(animation);
}

void UiEntityView::Subscribe() {
    whileEnabled += Rectangle().SizeChangedEvent.Subscribe([this] { Fit(); });
    // An animation clip can write alpha without a setter, so the lambda keeps the last value shown
    // and compares it after each animated frame.
    whileEnabled += Frame::Current().AnimatedEvent.Subscribe([this, shown = alpha]() mutable {
        if (std::exchange(shown, alpha) != alpha) ApplyStyle();
    });
    UpdateView();
    // UpdateView has to come first, since the animation plays on the view that it creates.
    if (const auto animation = std::exchange(waitingAnimation, {})) PlayAnimation(*animation);
}

void UiEntityView::UpdateView() {
    if (entity && !view) CreateView();
    Fit();
    ApplyStyle();
    if (auto* look = view ? view->Object().FirstInTree<DragonLook>() : nullptr) look->lookInCamera = lookAtCamera;
}

void UiEntityView::CreateView() {
    if (!stand) {
        // A copy of an element that showed something has brought the original's along.
        if (SceneObject* copied = Object().FindChild(standName)) copied->Destroy();
        stand = &Object().AddChild(standName);
        stand->SetSiblingIndex(0);
        stand->Add<SortingGroup>().embedded = true;
    }
    GameEntityView& made = ResourcesProvider::EntityViewFactory->CreateView(
        entity, *stand, AppManager::viewPoolManager->UIGameEntityViewPool);
    view = &made;
    made.SetLayerId(LayerUtils::GetUILayer(made.LayerId()));
    made.StopInnerAnimations();
    if (made.shadow) made.shadow->SetEnabled(false);
}

float UiEntityView::GetScale(const Rect& frame, const Rect& entityBounds) const {
    // The lower bound on the size avoids a division by zero for a figure without width or height.
    // A frame of 200 by 100 around bounds of 2 by 2 gives 100 and 50, so the fitting scale is 50;
    // with a natural scale of 80, LimitScaler returns 50 and StaticScaler 80.
    const Vector2 room = frame.Size() / glm::max(entityBounds.Size(), 0.001f);
    const float fitting = std::min(room.x, room.y), natural = scale * artPerUnit;
    if (scaleMethod == EntityScaler::FitInScaler) return fitting;
    return scaleMethod == EntityScaler::LimitScaler ? std::min(natural, fitting) : natural;
}

void UiEntityView::Fit() {
    if (!view) return;
    const Rect frame = Union({}, Rectangle().LocalRect());
    const Rect figure = FigureOf(*View());
    const float factor = GetScale(frame, figure);
    stand->localScale = Vector3(factor);
    // Scaling also moves the figure's centre, hence the factor: a frame centre at 60 and a figure
    // centre at 1 with factor 50 put the stand at 10.
    stand->localPosition = {keepPositionInZero ? Vector2() : frame.Center() - figure.Center() * factor, 0};
}

void UiEntityView::ApplyStyle() {
    if (!view) return;
    const EntityMaterialConfig& materials = AnimationsConfig::Current().lockedEntityFilter;
    // The look is built anew from the config each time, so alpha is multiplied in once and does
    // not pile up. Grayscale wins over translucent, and a silhouette replaces either.
    Look look = grayscale ? materials.lockedMarketCardMaterial : materials.unlockedMaterial;
    if (translucent && !grayscale) look.color = translucentTint;
    if (silhouette.a > 0) look = {.color = {0, 0, 0, silhouette.a}, .offset = silhouette};
    look.color.a *= alpha;
    View()->ShaderProxy().SetMaterial(look);
}

void UiEntityInfoView::SetEntity(EntityType type) {
    entityType = type;
    if (entityView) entityView->SetEntity(type);
    const EntityDescription* known = type ? EntityFactory::Current().GetEntityDescription(type) : nullptr;
    // An empty or unknown type has already reached the entity view, but leaves the texts and
    // rarities alone.
    if (!known) return;
    if (title) title->SetText(PVLoc::EntityName(type.ToString()));
    if (level) {
        const int shown = EntityFactory::Current().ShownLevel(type);
        level->SetText(shown < 1 ? "" : PVLoc::EntityLevel(shown));
    }
    if (description && descriptionAllowed) description->SetText(PVLoc::EntityDesc(type.ToString()));
    for (auto* rarityView : Object().GetInTree<BaseRarityView>(SceneObject::Inactive::Include))
        rarityView->SetRarity(known->wikiEntityConfig.rarity);
}

void UiEntityInfoView::SetDescriptionAllowed(bool value) {
    descriptionAllowed = value;
    // Allowing it again does not bring the text back; the next SetEntity writes it.
    if (!value && description) description->SetText("");
}

void UiEntityInfoView::SetLocked(bool value, StyleType type) {
    if (!entityView) return;
    // The two styles are separate flags, so unlocking must name the same style as locking.
    if (type == StyleType::Gray) entityView->SetGrayscale(value);
    else entityView->SetTranslucent(value);
}

void UiEntityInfoView::Clear() {
    if (description) description->SetText("");
    if (entityView) entityView->Clear();
}

void UiEntityInfoView::OnSendToPool() {
    Clear();
    // Clear does not touch this flag, so without the reset a pooled element would carry it into
    // its next use.
    descriptionAllowed = true;
}

}  // namespace UI
