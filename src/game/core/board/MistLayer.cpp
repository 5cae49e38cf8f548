#include "game/core/board/MistLayer.h"

namespace Game {

void MistLayer::AddMist(Cell cell, int mistIndex, const std::string& mistName, MistType mistType) {
    if (!IsMisted(cell)) MistAddedEvent.Raise(clouds[cell] = {cell, mistIndex, mistName, mistType});
}

void MistLayer::RemoveMist(Cell cell) {
    if (clouds.Remove(cell)) MistRemovedEvent.Raise(cell);
}

MistGenerator* MistLayer::TryGetMistGeneratorByCell(Cell cell) const {
    MistGenerator* const* mist = mists.Find(cell);
    return mist ? *mist : nullptr;
}

void MistLayer::SetMistVisible(bool show) {
    if (std::exchange(visible, show) != show) VisibilityChangedEvent.Raise(show);
}

}  // namespace Game
