#include "ui/dialogs/DelayedDialogManager.h"

#include "engine/input/TouchInput.h"
#include "game/core/GameManager.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"

namespace App {
namespace {

// Lessons switch the board's controllers off while they show something.
bool DoesLessonHoldBoard() {
    if (!Game::GameStageController::IsWorldActive()) return false;
    const Game::DragController* dragging = Game::GameManager::current->dragController;
    return dragging && !dragging->IsActive();
}

}  // namespace

APP_MODULE(DelayedDialogManager, delayedDialogs, dialogManager)

Routine DelayedDialogManager::Init() {
    untilDestroyed += Game::GameStageController::WorldExitEvent.Subscribe([this](auto&&...) {
        while (!tasks.empty()) Remove(tasks.begin()->first);
        lastLesson.reset();
    });
    untilDestroyed += UI::DialogManager::DialogShownEvent.Subscribe([this](const UI::BaseDialog& dialog) {
        for (const auto& [type, routine] : std::map(tasks))
            if (type(dialog)) Remove(type);
    });
    return BaseAppModule::Init();
}

void DelayedDialogManager::OnUpdate() {
    if (DoesLessonHoldBoard()) lastLesson = clocks.engine;
    if (AppManager::dialogManager->HasDialog()) lastDialog = clocks.engine;
}

bool DelayedDialogManager::IsQuiet() const {
    const bool isTryingOutLesson = lastLesson && clocks.engine - *lastLesson < TRYING_OUT_LESSON;
    return !AppManager::dialogManager->HasDialog() && TouchInput::Current().IsHandAtRest() && !DoesLessonHoldBoard() &&
           !isTryingOutLesson;
}

bool DelayedDialogManager::IsQuietForOffers() const {
    return IsQuiet() && !isExpected.Composed() && !(lastDialog && clocks.engine - *lastDialog < BEFORE_OFFERS);
}

void DelayedDialogManager::Schedule(DialogClass type, float delay, std::function<void()> show, Option duplicateOption) {
    if (tasks.contains(type) && duplicateOption == Option::CancelNewTask) return;
    Remove(type);
    tasks[type] = StartRoutine(Run(type, delay, std::move(show)));
}

Routine DelayedDialogManager::Run(DialogClass type, float delay, std::function<void()> show) {
    co_await Seconds(delay);
    while (!IsQuiet()) co_await NextFrame();
    tasks.erase(type);
    show();
}

void DelayedDialogManager::Remove(DialogClass type) {
    if (const auto task = tasks.extract(type)) StopRoutine(task.mapped());
}

}  // namespace App
