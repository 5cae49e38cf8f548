#pragma once

#include "engine/core/Event.h"
#include "engine/data/Types.h"
#include "framework/modules/BaseComponent.h"
#include "game/data/Cell.h"

namespace Game {

struct MistGenerator;

ENUM(MistType, Default, WithIcon, Premium)

// Which cells lie under mist, and which cloud is seen there. What mist does to the land is the MistController's matter;
// whoever draws the clouds follows the events.
class MistLayer : public Orvalib::BaseComponent {
public:
    struct Cloud {
        Cell cell{};
        int mistIndex = 0;  // among the cells of its mist
        std::string mistName;
        MistType mistType = MistType::Default;
    };

    // Does nothing on a cell that has a cloud already.
    void AddMist(Cell cell, int mistIndex, const std::string& mistName, MistType mistType);
    void RemoveMist(Cell cell);

    bool IsMisted(Cell cell) const { return clouds.Contains(cell); }
    const OrderedMap<Cell, Cloud>& Clouds() const { return clouds; }

    // The mist that was put on the cell last, even if it has opened since.
    MistGenerator* TryGetMistGeneratorByCell(Cell cell) const;
    OrderedMap<Cell, MistGenerator*> mists;  // the MistController keeps it

    // For the editor: all clouds are hidden, but stay.
    void SetMistVisible(bool visible);
    bool IsMistVisible() const { return visible; }

    Event<const Cloud&> MistAddedEvent;
    Event<Cell> MistRemovedEvent;
    Event<Cell> OnCellUpdate;  // it may have come under mist or out of it, and what stands there is held or free by now
    Event<bool> VisibilityChangedEvent;

private:
    OrderedMap<Cell, Cloud> clouds;
    bool visible = true;
};

}  // namespace Game
