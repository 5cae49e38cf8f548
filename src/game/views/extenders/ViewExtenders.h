#pragma once

#include "engine/render/ParticleSystem.h"
#include "game/views/entity/GameEntityViewComponent.h"

// The extenders that rules call. Those that only watch their entity are in ViewExtenders.cpp, for templates to name.
namespace Game {

class CloudView : public GameEntityViewComponent {
public:
    Ref<ParticleSystem> rainEffect;
    FIELDS(CloudView, rainEffect)

    // The rain system awaits this routine, which also ends if the cloud is removed.
    Routine PlayRainAnimation() { return Rain(rainEffect); }

private:
    static Routine Rain(Ref<ParticleSystem> drops);
};

// Chips and leaves fly while a keeper harvests the entity; effects are aimed at where they come from.
class HarvestableView : public GameEntityViewComponent, public IAimPivot {
public:
    Ref<ParticleSystem> particles;
    FIELDS(HarvestableView, particles)

    void SetHarvested(bool harvested);
    Vector3 GetAimPoint() const override { return (particles ? particles->Object() : Object()).Position(); }
    void Reset() override;

    void OnCreated() override { Reset(); }
};

}  // namespace Game
