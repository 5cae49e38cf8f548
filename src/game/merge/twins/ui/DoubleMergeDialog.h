#pragma once

#include "game/merge/twins/DoubleMergeProduct.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/CustomButtonUiView.h"
#include "ui/features/UiEntityView.h"

namespace UI {

struct DoubleMergeDialogData {
    std::shared_ptr<App::DoubleMergeProduct> product;
    Game::EntityType contentEntityType;
    UnixMoment creationTime, destroyTime;
};

// Offers the twin under a dome. Its countdown follows the real clock, and the twin can still be bought when that has
// run out.
class DoubleMergeDialog : public Dialog<DoubleMergeDialogData> {
public:
    Ref<UiEntityView> contentView;
    Ref<UiProgressBarView> progressBar;
    Ref<SceneObject> timeIsOverBlock;
    Ref<CustomButtonUiView> buttonBuy;

    FIELDS(DoubleMergeDialog, Inherited<BaseDialog>(*this), contentView, progressBar, timeIsOverBlock, buttonBuy)

    std::string AnalyticsName() const override { return "DoubleMergeBuyDialog"; }
    HudViewId HudRequired() const override;

    Event<std::shared_ptr<App::IProduct>> BuyEvent;

private:
    void OnSetData() override;
    void Prepare() override;
    Routine CountDown();
};

}  // namespace UI
