#include "game/views/entity/EntityMaterialProxy.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "game/data/AnimationsConfig.h"

namespace Game {

COMPONENT(EntityMaterialProxy)

static const EntityMaterialConfig& Materials() { return AnimationsConfig::Current().lockedEntityFilter; }
static bool IsAbout(float a, float b) { return std::abs(a - b) < 1e-6f; }
static bool IsDry(const Look& look) {
    return look == Materials().lockedMaterial || look == Materials().superDryMaterial;
}

// On dry ground a picture is replaced by its "_dry" variant without sparkles, if there is one.
static Sprite PictureFor(const Sprite& shown, bool dry) {
    const std::string name = shown.ToText(), ending = "_dry";
    if (name.ends_with(ending) == dry) return shown;
    const Symbol twin(dry ? name + ending : name.substr(0, name.size() - ending.size()));
    return Sprite::Exists(twin) ? Sprite(twin) : shown;
}

void EntityMaterialProxy::OnCreated() {
    for (Renderer* renderer : Object().GetInTree<Renderer>(SceneObject::Inactive::Include))
        if (auto* sprite = dynamic_cast<SpriteMeshRenderer*>(renderer)) renderers.push_back(sprite);
        else if (auto* model = dynamic_cast<KeeperRenderer*>(renderer)) models.push_back(model);
}

void EntityMaterialProxy::IsLocked(bool value) {
    ShowLook(value, Materials().lockedMaterial);
    grayScale = value ? Materials().grayscale : 0;
    color = value ? Materials().color : Color();
}

void EntityMaterialProxy::IsSuperDry(bool value) {
    ShowLook(value, Materials().superDryMaterial);
    grayScale = value;
}

void EntityMaterialProxy::IsAboveMist(bool value) { ShowLook(value, Materials().aboveMistMaterial); }

void EntityMaterialProxy::ShowLook(bool value, const Look& look) {
    unlock.Kill();
    SetMaterial(value ? look : Materials().unlockedMaterial);
}

void EntityMaterialProxy::PlayUnlock() {
    unlock.Kill();
    unlock = Tween::Sequence(*this).OnComplete([this] { IsLocked(false); });
}

void EntityMaterialProxy::SetMaterial(const Look& material) {
    for (const auto& renderer : renderers) {
        if (!renderer) continue;
        if (IsDry(material) || IsDry(renderer->look)) renderer->sprite = PictureFor(renderer->sprite, IsDry(material));
        renderer->SetSharedMaterial(material);
    }
    for (const auto& model : models)
        if (model) model->look = material;
}

template <class Change>
void EntityMaterialProxy::ChangeAll(Change change) {
    for (const auto& renderer : renderers)
        if (renderer) change(renderer->Material());
    for (const auto& model : models)
        if (model) change(model->look);
}

void EntityMaterialProxy::SetColorize(Color value) {
    if (std::exchange(color, value) != value) ChangeAll([&](Look& look) { look.color = value; });
}

void EntityMaterialProxy::SetColorOffset(Color value) {
    colorOffset = value;
    ChangeAll([&](Look& look) { look.offset = value; });
}

void EntityMaterialProxy::SetAlpha(float value) {
    if (IsAbout(value, alpha)) return;
    alpha = value;
    ChangeAll([&](Look& look) { look.color.a = value; });
}

}  // namespace Game
