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
    // Modules may have opened dialogs in front of it. From now on it hides everything, for the stage with its HUD and
    // its first dialogs is made behind it.
    void CoverAll();
    // Parts the clouds to show the stage, which takes touches at once.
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
