#pragma once

#include "ui/ProgressBar.h"

namespace Orvalib {
class LoadingTracker;
}

namespace UI {

// The loading screen: it tells how far the start has come, and which build this is.
class Preloader : public Component {
public:
    void Show(const Orvalib::LoadingTracker& tracker);
    // Its clouds part and show the stage; touches reach that at once.
    void Hide();

    void OnUpdate() override;

    Ref<ProgressBar> progressBar;
    Ref<Label> version;

    FIELDS(Preloader, progressBar, version)

private:
    Routine Open();

    const Orvalib::LoadingTracker* dataProvider = nullptr;
};

}  // namespace UI
