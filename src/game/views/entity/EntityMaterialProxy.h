#pragma once

#include "engine/animation/Tween.h"
#include "engine/render/Look.h"
#include "framework/modules/BaseComponent.h"

class KeeperRenderer;
class SpriteMeshRenderer;

namespace Game {

// Shades all the pictures of a view at once: asleep on dry ground, dead, above the mist, flashing. The last word
// counts. It reaches all renderers that the view had when it was created.
class EntityMaterialProxy : public Orvalib::BaseComponent {
public:
    // Each of these sets a whole look, and ends an unlock animation that is under way.
    void IsLocked(bool value);
    void IsSuperDry(bool value);
    void IsAboveMist(bool value);
    void PlayUnlock();  // the plain look, from the next tween step on
    void SetMaterial(const Look& material);

    float GrayScale() const { return grayScale; }
    Color Colorize() const { return color; }
    void SetColorize(Color value);
    Color ColorOffset() const { return colorOffset; }
    void SetColorOffset(Color value);
    float Alpha() const { return alpha; }
    void SetAlpha(float value);

    void OnCreated() override;

private:
    void ShowLook(bool value, const Look& look);
    template <class Change>
    void ChangeAll(Change change);

    float grayScale = 0;
    Color color;
    Color colorOffset{0, 0, 0, 0};
    float alpha = 1;
    std::vector<Ref<SpriteMeshRenderer>> renderers;
    std::vector<Ref<KeeperRenderer>> models;
    Tween unlock;
};

}  // namespace Game
