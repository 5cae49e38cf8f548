#pragma once

#include "engine/ui/Label.h"
#include "ui/features/ButtonUiView.h"
#include "ui/features/PriceView.h"

namespace Game {
class GameEntity;
}

namespace UI {

// Offers to sell a thing, or to remove one that brings nothing. Both ask once more, for three seconds.
class SellRemoveButtons : public UiElementFeature {
public:
    Ref<ButtonUiView> buttonSell, buttonRemove, buttonConfirmation;
    Ref<PriceView> price;
    Ref<SceneObject> confirmationPopup;
    FIELDS(SellRemoveButtons, buttonSell, buttonRemove, buttonConfirmation, price, confirmationPopup)

    bool OnlyRemove = false;

    // Setting an entity, or null, cancels a confirmation that is open.
    void SetEntity(Game::GameEntity* entity);
    void SetAvailable(bool available);

    void HideConfirmPopup();

    Event<Game::GameEntity&> SellEvent, RemoveEvent;
    Event<> NotConfirmedEvent;  // the question has gone without an answer

    void Subscribe() override;
    void Unsubscribe() override { HideConfirmPopup(); }

private:
    enum class ConfirmationMode { None, Sell, Remove };

    void UpdateButtons();
    void Ask(ConfirmationMode mode);
    Routine HideLater();
    void Confirm();

    Ref<Game::GameEntity> entity;
    bool available = false;
    ConfirmationMode confirmationMode = ConfirmationMode::None;
    RoutineRef hiding;
};

// A plain button that shows a price as a whole number.
class SellButton : public UiElementFeature {
public:
    Ref<ButtonUiView> button;
    Ref<Label> textCount;
    FIELDS(SellButton, button, textCount)

    void SetPrice(const App::Price& price) { textCount->SetText(std::to_string(price.IntValue())); }
    Event<> ClickEvent;

    void Subscribe() override {
        whileEnabled += button->ClickEvent.Subscribe([this] { ClickEvent.Raise(); });
    }
};

}  // namespace UI
