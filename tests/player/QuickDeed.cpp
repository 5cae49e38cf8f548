#include "tests/player/QuickDeed.h"

#include "app/AppManager.h"
#include "app/GameTime.h"
#include "engine/input/TouchInput.h"
#include "engine/ui/Button.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "tests/driver/RunningWorld.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;

// The second of two quick taps on a price may be a slip, so prices are not judged here. Nor is a tap in whose frame a
// dialog has opened, nor one on a dialog that may have come by itself just now.
QuickDeed::QuickDeed(const SceneObject& target) : meant("a press on " + target.Path()) {
    constexpr std::int64_t surprise = 500;  // milliseconds
    const auto* dialog = target.GetInParents<UI::BaseDialog>();
    const bool isExpected = !dialog || dialog->Lifetime() > surprise;
    Button* button = target.GetInParents<Button>();
    isPossible = [isExpected, alive = Ref(button), dialogs = App::AppManager::dialogManager->GetCurrentDialogs()] {
        return isExpected && alive && !alive->costs && alive->IsActiveInTree() &&
               App::AppManager::dialogManager->GetCurrentDialogs() == dialogs;
    };
    if (!button) return;
    for (Event<>* answer : {&button->ClickEvent, &button->RefusedEvent})
        answers += answer->Subscribe([this] { isAnswered = true; });
}

// Nobody means what has just come into view. A keeper that flies by may get the tap, and what merges or lands cannot be
// dragged.
QuickDeed::QuickDeed(const GameEntity& thing) : meant("a finger on " + thing.Type().ToString()) {
    const bool isSeen = clocks.real - InputTools::ShownSince(thing) > seconds;
    isPossible = [isSeen, alive = Ref(&thing)] {
        return isSeen && alive && !alive->destroyed && GameStageController::IsWorldActive() &&
               !App::GameTime::Pause() && World().Get<PickController>()->IsActive() &&
               !App::AppManager::dialogManager->HasDialog() && !TouchInput::Current().MeansWhatItHit();
    };
    const auto answer = [this](GameEntity&) { isAnswered = true; };
    answers += World().Get<PickController>()->EntityTapEvent.Subscribe(answer);
    answers += World().dragController->PickedUpEvent.Subscribe(answer);
}

QuickDeed::~QuickDeed() {
    if (!isAnswered && isPossible()) LogError("The game lets go by what a quick hand means: {}", meant);
}
