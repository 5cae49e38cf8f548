#pragma once

#include <functional>
#include <string>

#include "engine/core/Object.h"

namespace App {

// An alert that the player cannot close, opened above all other dialogs. This is a handle: it may outlive the alert.
class Notice {
public:
    using Callback = std::function<void()>;

    // The consent dialog. The link in its text leads to the privacy terms.
    static Notice Consent(Callback accept);
    static Notice Present(std::string message, Callback take);
    // The forced update's dialog, which stays open after its button is pressed.
    static Notice Update(Callback openStore);
    static Notice DiskFull();
    // The ban's dialog, which has no button. Whoever asks to be let in again has to name the player's id, and no other
    // screen is left that shows it.
    static Notice Ban(std::string text, const std::string& playerId);

    bool IsOpen() const;
    void Hide();

    Ref<Component> dialog;
};

}  // namespace App
