#pragma once

#include "engine/ui/Image.h"
#include "framework/localization/LocalizationKey.h"
#include "game/data/Cell.h"
#include "ui/features/KeeperWidgets.h"
#include "ui/hud/BaseHudView.h"
#include "ui/info/SellRemoveButtons.h"

namespace UI {

struct InfoPanelSettings {
    bool ShowOnSelect = true;  // until it has unfolded by itself
    bool Shown = false;
    FIELDS(InfoPanelSettings, ShowOnSelect, Shown)
};

// Tells what the selected thing is, and offers to sell it. What sleeps cannot be selected: for a moment after a tap,
// the panel tells what wakes it.
class EntityInfoPanel : public BaseHudView {
public:
    Ref<ButtonUiView> showBtn, hideBtn, keeperButton;
    Ref<Image> card;
    Ref<SceneObject> nothingSelected;  // shows in place of the card
    Ref<Label> hint;                   // on it
    Ref<Label> title, description;
    Ref<UiKeeperInfoView> keeperInfo;
    Ref<SellRemoveButtons> sellRemoveButtons;
    Orvalib::LocalizationKey levelLocalizationKey;
    FIELDS(EntityInfoPanel, showBtn, hideBtn, keeperButton, card, title, description, nothingSelected, hint, keeperInfo,
           sellRemoveButtons, levelLocalizationKey)

    HudViewId Id() const override { return HudViewId::InfoPanel; }

    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    bool IsShown() const { return settings.Shown; }

    std::string TitleOf(const std::string& name, int level) const;  // "Bud - Level 2"

    // For other features' elements on the panel, like the album's button. Carries null when nothing is selected.
    Event<Game::GameEntity*> EntityChangedEvent;
    // Raised when the player asks for the keeper book on this keeper. The button shows only while the event has a
    // listener.
    static inline Event<Game::GameEntity&> KeeperBookEvent;

    void Init() override;
    void Subscribe() override;

private:
    void ListenToWorld();
    void SetShown(bool shown);
    void OnSelected(Game::GameEntity& entity);
    Routine KeepInSight(Ref<Game::GameEntity> entity) const;
    void Describe(Game::GameEntity* entity);
    Routine TellWhatWakes(Game::Cell dry, std::string help);

    InfoPanelSettings settings;
    RoutineRef telling;
};

}  // namespace UI
