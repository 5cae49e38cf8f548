#pragma once

#include "engine/core/Object.h"
#include "game/data/EntityRarity.h"

namespace UI {

// Shows a rarity: UIImageRarityView as a picture from a palette, RichTextRarityView as a word in its colour.
class BaseRarityView : public Component {
public:
    Game::EntityRarity Rarity() const { return rarity; }
    void SetRarity(Game::EntityRarity value) {
        if (std::exchange(rarity, value) != value) UpdateView();
    }
    void ClearData() { SetRarity(Game::EntityRarity::Common); }

    void OnCreated() override { UpdateView(); }

protected:
    virtual void UpdateView() = 0;

private:
    Game::EntityRarity rarity = Game::EntityRarity::Common;
};

}  // namespace UI
