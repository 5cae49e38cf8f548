#pragma once

#include "levels/ui/LevelMapCards.h"
#include "ui/dialogs/Dialog.h"
#include "ui/elements/ListScroller.h"

namespace Game {

// The strip of level cards.
class LevelMapDialogCardsList : public UI::ListScroller<LevelMapDialogLevelData, BaseLevelMapDialogCard> {
public:
    static constexpr float SCROLL_DURATION = 0.4f;

    void ScrollToActualLevel(bool animate);
    // -1 when the next level to play lies wholly left of the screen, 1 when wholly right, else 0.
    int ActualCardVisibility();
    void SetSettings(std::optional<LevelMapDialogSettings::CardsListSettings> value);
    void PassRaces() { passesRaces = true; }

    Event<LevelMapDialogCardOpenedBase&> PlayEvent;

private:
    BaseLevelMapDialogCard& CreateRenderer(const LevelMapDialogLevelData& level, int index) override;
    void RemoveRenderer(BaseLevelMapDialogCard& card) override;
    Vector2 RendererSize() override;
    void OnDataSet() override;
    void DoScroll(float x, bool animate) override;
    void Highlight();

    struct Factories {
        explicit Factories(SceneObject& content) : opened(content), openedTime(content), closed(content) {}

        UI::LocalFactory<LevelMapDialogCardOpened> opened;
        UI::LocalFactory<TimeLevelMapDialogCardOpened> openedTime;
        UI::LocalFactory<LevelMapDialogCardClosed> closed;
    };
    Factories& Cards() { return factories ? *factories : factories.emplace(Content().Object()); }

    std::optional<Factories> factories;
    std::optional<LevelMapDialogSettings::CardsListSettings> settings;
    int actualLevelIndex = -1;
    bool passesRaces = false;
};

struct LevelMapDialogData {
    LevelMapDialogSettings settings;
};

// The voyage from level to level. It opens on the next level to play, and hands a press of a card's button to the
// StartLevelManager.
class LevelMapDialog : public UI::Dialog<LevelMapDialogData> {
public:
    Ref<LevelMapDialogCardsList> cardsList;
    Ref<Button> buttonScrollToActualLevelLeft, buttonScrollToActualLevelRight;
    Ref<SceneObject> overlay;
    FIELDS(LevelMapDialog, Inherited<BaseDialog>(*this), cardsList, buttonScrollToActualLevelLeft,
           buttonScrollToActualLevelRight, overlay)

    void ScrollToActualLevel() { cardsList->ScrollToActualLevel(true); }
    void BlockInteractions() { overlay->SetActive(true); }

private:
    void Prepare() override;
    void OnShown() override { cardsList->SetSettings(data.settings.cardsListSettings); }
    void PopCards();
    void UpdateArrows();
};

}  // namespace Game
