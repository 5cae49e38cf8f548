#pragma once

#include "engine/content/AssetName.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/modules/BaseComponent.h"
#include "game/core/board/MistLayer.h"

namespace Game {

// The billow on one misted cell.
class MistView : public Orvalib::BaseComponent {
public:
    std::vector<Sprite> viewParts;  // it takes one of them; none: of the mist's palette
    Ref<SpriteRenderer> billow;
    float drift = 0, driftTime = 1;  // how far and how long it parts from the others when it melts
    int sortingOffset = 0;
    FIELDS(MistView, viewParts, billow, drift, driftTime, sortingOffset)

    // Each mist is a bank of its own, low at its rim and high where `depth`, the share of the cells around that belong
    // to it, is 1. `inward` leads to the middle of those cells: the rim draws back, and leaves a lane between two
    // mists. A cell gets the same billow at every visit.
    void Shape(Cell cell, float depth, Vector2 inward = {});
    void Tint(Color color, float seconds);
    void Hop(float delay);
    void DriftFrom(Vector3 heart);
    int GetSortingOrder() const;
    void SetLocked(bool locked);
};

// Draws the clouds of the world's mist layer, and lets each melt away when its cell is cleared.
class MistDrawer : public Orvalib::BaseComponent {
public:
    OrderedMap<MistType, TemplateName> mistPrefabs;
    TemplateName mistParticlesPrefab;
    OrderedMap<std::string, Color> tints;  // by name, so that neighbours differ
    Color waitingShade;                    // over the mists that show no lock yet
    FIELDS(MistDrawer, mistPrefabs, mistParticlesPrefab, tints, waitingShade)

    // The running stage's mist drawer, or null.
    static MistDrawer* Current();
    // The mist view on this cell, including one that is still fading out.
    MistView* TryGetItem(Cell cell) const;

    Color TintOf(const std::string& mistName) const;
    // A mist that shows its lock is brighter than those that wait.
    void SetOffered(const std::string& mistName);
    // A wave runs from the cell through the billows of its mist.
    void Ripple(const std::string& mistName, Cell heart);

    void OnStart() override;
    void OnLateUpdate() override;

private:
    void Add(const MistLayer::Cloud& cloud);
    Color ColorOf(const std::string& mistName) const;
    Routine Melt(Cell cell);
    void SetVisible(bool visible);

    Ref<MistLayer> layer;
    OrderedMap<Cell, Ref<MistView>> map;
    Cells unshaped;  // until all cells of their mist are there
    OrderedMap<std::string, bool> offered;
    EngineMoment nextMeltSound;
    Subscriptions subscriptions;
};

}  // namespace Game
