#pragma once

#include "engine/core/Event.h"
#include "engine/data/Types.h"
#include "framework/modules/BaseComponent.h"
#include "game/data/Cell.h"

namespace Game {

ENUM(MistType, Default, WithIcon, Premium)

// Which cloud is seen on which cell. What mist does to the land is the MistController's matter; whoever draws the
// clouds follows the events.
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

    // For the editor: all clouds are hidden, but stay.
    void SetMistVisible(bool visible);
    bool IsMistVisible() const { return visible; }

    Event<const Cloud&> MistAddedEvent;
    Event<Cell> MistRemovedEvent;
    Event<bool> VisibilityChangedEvent;

private:
    OrderedMap<Cell, Cloud> clouds;
    bool visible = true;
};

}  // namespace Game
