#pragma once

#include "engine/ui/TextField.h"
#include "game/core/GameEntity.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/KeeperWidgets.h"
#include "ui/features/UiEntityView.h"

namespace App {

struct CreatureEditDialogData {
    Ref<Game::GameEntity> entity;
};

// Gives a keeper another name. One with an empty name is called after its type.
class CreatureEditDialog : public UI::Dialog<CreatureEditDialogData> {
public:
    static constexpr int longestName = 14;

    Ref<TextField> nameInputField;
    Ref<UI::UiEntityInfoView> preview;
    Ref<UI::UiKeeperInfoView> keeperStats;
    Ref<Button> confirmButton;

    FIELDS(CreatureEditDialog, Inherited<BaseDialog>(*this), nameInputField, preview, keeperStats, confirmButton)

private:
    void OnSetData() override;
    void Prepare() override;
    void OnShown() override;
    void Confirm();
};

}  // namespace App
