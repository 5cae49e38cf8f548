#pragma once

#include "game/quests/ui/QuestCard.h"
#include "ui/dialogs/Dialog.h"

namespace Game {

struct NewQuestDialogData {
    Ref<GameQuest> quest;
};

// Presents the quest that follows a claimed one.
class NewQuestDialog : public UI::Dialog<NewQuestDialogData> {
public:
    Ref<QuestCompositeView> questCompositeView;
    FIELDS(NewQuestDialog, Inherited<BaseDialog>(*this), questCompositeView)

private:
    void OnSetData() override {
        questCompositeView->SetData(data.quest);
        fulfilled = data.quest->CompleteEvent.Subscribe([this](auto&&...) { Hide(); });
    }

    void OnShadowTap() override { StartRoutine(GoOn()); }

    // A quick tap counts as soon as the card has been there long enough to be seen.
    Routine GoOn() {
        while (IsOnForeground()) {
            BaseDialog::OnShadowTap();
            co_await NextFrame();
        }
    }

    Subscription fulfilled;  // also while it waits in the queue, as behind the shop that has what the quest asks for
};

}  // namespace Game
