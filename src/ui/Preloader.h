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
    void Hide() { Object().SetActive(false); }

    void OnUpdate() override;

    Ref<ProgressBar> progressBar;
    Ref<Label> version;

    FIELDS(Preloader, progressBar, version)

private:
    const Orvalib::LoadingTracker* dataProvider = nullptr;
};

}  // namespace UI
