#include "ui/dialogs/DelayedDialogManager.h"

#include "game/core/GameManager.h"
#include "game/merge/DragController.h"
#include "game/worlds/GameStageController.h"

namespace App {
namespace {

constexpr float tryingOutLesson = 5;

// Lessons switch the board's controllers off while they show something.
bool DoesLessonHoldBoard() {
    const Game::GameManager* world = Game::GameManager::current;
    return world && world->dragController && !world->dragController->IsActive();
}

}  // namespace

APP_MODULE(DelayedDialogManager, delayedDialogs)

Routine DelayedDialogManager::Init() {
    untilDestroyed += Game::GameStageController::WorldExitEvent.Subscribe([this](auto&&...) {
        while (!tasks.empty()) Remove(tasks.begin()->first);
    });
    untilDestroyed += UI::DialogManager::DialogShownEvent.Subscribe([this](const UI::BaseDialog& dialog) {
        for (const auto& [type, routine] : std::map(tasks))
            if (type(dialog)) Remove(type);
    });
    return BaseAppModule::Init();
}

void DelayedDialogManager::Schedule(DialogClass type, float delay, std::function<void()> show, Option duplicateOption) {
    if (tasks.contains(type) && duplicateOption == Option::CancelNewTask) return;
    Remove(type);
    tasks[type] = StartRoutine(Run(type, delay, std::move(show)));
}

Routine DelayedDialogManager::Run(DialogClass type, float delay, std::function<void()> show) {
    co_await Seconds(delay);
    while (AppManager::dialogManager->HasDialog() || DoesLessonHoldBoard()) {
        const bool wasHeld = DoesLessonHoldBoard();
        co_await NextFrame();
        if (wasHeld && !DoesLessonHoldBoard()) co_await Seconds(tryingOutLesson);
    }
    tasks.erase(type);
    show();
}

void DelayedDialogManager::Remove(DialogClass type) {
    if (const auto task = tasks.extract(type)) StopRoutine(task.mapped());
}

}  // namespace App
