#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "game/data/GameEntityChain.h"
#include "ui/elements/DataViews.h"
#include "ui/features/NotificationView.h"
#include "ui/features/UiEntityView.h"

namespace App {

// A chain on the front page of the album: its picture, how much of it is known, and how many of its cards are new. A
// tap opens it, unless nothing of it is known.
class EntityChainWikiCard : public UI::UiCompositeView<Game::GameEntityChain> {
public:
    Ref<Label> title, progress;
    Ref<Slider> gauge;
    Ref<UI::UiEntityView> preview;
    Ref<SceneObject> inProgressState, completeState, lockedState;
    Ref<UI::NotificationView> newDiscovered;
    Ref<Button> button;

    FIELDS(EntityChainWikiCard, title, progress, gauge, preview, inProgressState, completeState, lockedState,
           newDiscovered, button)

private:
    void OnSetData(Game::GameEntityChain& chain) override;
    void Subscribe() override;
    void UpdateBadge();
    void OnClick() const;

    bool isChainUnknown = false;
};

}  // namespace App
