#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/LandComponents.h"

namespace Game {

// The mists of a world. A closed mist covers its cells; what stands there is hidden and held until the last mist has
// left the last of its cells.
class MistController : public GameSystem<MistGenerator> {
public:
    bool IsMisted(Cell cell) const { return cellMap.Contains(cell); }
    // The mist that came last onto the cell, also when it has opened since.
    MistGenerator* TryGetMistGeneratorByCell(Cell cell) const;
    MistGenerator* TryGetMist(std::string_view name) const;

    // Brings out what the mist hides and takes it off all its cells, without any ceremony.
    void OpenAtOnce(MistGenerator& mist);

    void Activate() override;

    Event<Cell> OnCellUpdate;  // it may have come under mist, or out of it

private:
    bool HasComponent(const EntityDescription& description) const override;
    void OnItemAdded(MistGenerator& mist) override;
    void OnItemRemoved(MistGenerator& mist) override;

    void Cover(MistGenerator& mist);
    void Uncover(Cell cell);
    void UpdateArea(const MistGenerator& mist);
    void OnCellUpdated(Cell cell);

    OrderedMap<Cell, int> cellMap;  // how many mists cover it
    OrderedMap<Cell, MistGenerator*> cellMistGeneratorMap;
};

}  // namespace Game
