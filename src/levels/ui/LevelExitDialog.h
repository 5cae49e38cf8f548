#pragma once

#include "engine/ui/Label.h"
#include "framework/localization/LocSync.h"
#include "ui/dialogs/Dialog.h"

namespace Game {

struct GameLevelConfig;

struct LevelExitDialogData {
    const GameLevelConfig* config = nullptr;
};

// The way out of the running level: back to the garden, or a new start for its price.
class LevelExitDialog : public UI::Dialog<LevelExitDialogData> {
public:
    Ref<Orvalib::RichTextLocSync> text;
    Ref<Button> cancelButton, toGardenButton, restartButton;
    Ref<RectTransform> restartEnergyIcon;
    Ref<Label> restartPrice;
    FIELDS(LevelExitDialog, Inherited<BaseDialog>(*this), text, cancelButton, toGardenButton, restartButton,
           restartEnergyIcon, restartPrice)

private:
    void OnSetData() override;
    void Prepare() override;
    void OnExitConfirm();
    void OnRestart();
};

}  // namespace Game
