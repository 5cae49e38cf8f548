#pragma once

#include "ui/dialogs/Dialog.h"

namespace UI {

// Tells the player that coins or stones are lacking, and where to get some.
class NotEnoughDialog : public NoticeDialog {};

// The same for gems. Its button leads to the market's gems.
class NotEnoughGemsDialog : public NoticeDialog {
    void Prepare() override;
};

}  // namespace UI
