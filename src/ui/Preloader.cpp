/*
 * Shows the progress of loading and then uncovers the stage. Show hands over the tracker that
 * OnUpdate reads from then on, and Hide starts a routine that plays the opening clip and switches
 * the object off at its end.
 */
#include "ui/Preloader.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Version.h"
#include "engine/ui/Canvas.h"
#include "framework/GameConfig.h"
#include "framework/modules/LoadingTracker.h"

namespace UI {

COMPONENT(Preloader)
COMPONENT(ProgressBar)

void Preloader::Show(const Orvalib::LoadingTracker& tracker) {
    // Only a pointer is kept, so the tracker must live as long as this screen is updated.
    dataProvider = &tracker;
    Object().SetActive(true);
    // At most six characters of the commit are shown: "a1b2c3d4e5" becomes "a1b2c3".
    version->SetText(fmt::format("Version: {}.{:.6}", applicationVersion, Orvalib::GameConfig::buildInfo.commit));
}

void Preloader::Hide() { StartRoutine(Open()); }

void Preloader::CoverAll() { Object().Get<Canvas>()->sortingOrder = 3; }

Routine Preloader::Open() {
    Object().Get<CanvasGroup>()->blocksPointer = false;
    ClipPlayer& opening = *Object().Get<ClipPlayer>();
    opening.Play();
    co_await Until([&opening] { return !opening.IsPlaying(); });
    Object().SetActive(false);
}

void Preloader::OnUpdate() {
    if (!dataProvider) return;
    const float progress = dataProvider->LoadingVisibleProgress();
    progressBar->SetProgress(progress);
    // A progress of 0.456 reads "46%".
    progressBar->SetLabel(fmt::format("{}%", RoundToInt(progress * 100)));
}

}  // namespace UI
