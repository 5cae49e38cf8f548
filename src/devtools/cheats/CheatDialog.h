#pragma once

#include "ui/dialogs/Dialog.h"

namespace App {

// The cheat menu's place on the stack of dialogs, for the shade, the pause and the back key. The menu itself is a tool
// window, with the entries of CheatItems.cpp.
class CheatDialog : public UI::Dialog<> {
public:
    FIELDS(CheatDialog, Inherited<BaseDialog>(*this))

    void HideCheatsUI();
    std::string AnalyticsName() const override { return "Cheat"; }

private:
    void Prepare() override;
    void OnHiding() override;
};

}  // namespace App
