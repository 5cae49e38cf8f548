#include "ui/dialogs/DialogManager.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/GameTime.h"
#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/input/TouchInput.h"
#include "game/stage/GameStageController.h"
#include "game/views/sound/SoundManager.h"
#include "ui/dialogs/DialogMotions.h"
#include "ui/hud/BaseHudView.h"

using namespace App;

namespace UI {
namespace {

PVAnalyticsEvent EventAbout(const BaseDialog& dialog, std::string_view name) {
    PVAnalyticsEvent event(name, {{"item", dialog.AnalyticsName()}});
    Guard([&] {
        if (auto content = dialog.AnalyticsDescription(); !content.IsNull()) event["content"] = std::move(content);
    });
    return event;
}

// Takes a dialog's entry out of the stack or the queue.
template <class Entries>
std::optional<typename Entries::value_type> Take(Entries& entries, const BaseDialog& dialog) {
    const auto found = std::ranges::find(entries, &dialog, &Entries::value_type::dialog);
    if (found == entries.end()) return {};
    std::optional taken = std::move(*found);
    entries.erase(found);
    return taken;
}

// Without a button it asks nothing that a finger could answer by mistake.
void NoteCover(const BaseDialog& dialog, bool mayBeAnAnswer) {
    if (dialog.Object().FirstInTree<Button>(SceneObject::Inactive::Include)) Input::Current().NoteCover(mayBeAnAnswer);
}

}  // namespace

void CheckAsker(const RoutineHolder& asker) {
    const auto* component = dynamic_cast<const Component*>(&asker);
    if (component && component->Object().GetInParents<BaseHudView>())
        LogError("{} awaits a dialog, but the HUD switches its views off for one: start the routine on the stage's UI",
                 component->SourcePath());
}

COMPONENT(DialogManager)
APP_MODULE(DialogManager, dialogManager, soundManager, resourceProvider)

void DialogManager::OnCreated() {
    untilDestroyed += shadow->ClickEvent.Subscribe([this] {
        if (Top() && Top()->state == BaseDialog::State::Open) Top()->OnShadowTap();
    });
    untilDestroyed += TouchInput::Current().FingerUpEvent.Subscribe([this] {
        if (!queue.empty() && !MustWait()) ShowNextInQueue();
    });
    using Game::GameStageController;
    untilDestroyed += GameStageController::WorldExitEvent.Subscribe([this](auto&) { LeaveStage(); });
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](auto&) { EnterStage(); });
}

// When the game ends, nobody is told about its dialogs any more.
void DialogManager::OnDestroyed() {
    dialogs.clear();
    queue.clear();
    GameTime::RemoveTimeLock(this);
}

BaseDialog& DialogManager::Instantiate(const Orvalib::AssetKey& asset) {
    const std::string name = asset.ToText();
    LogInfo("[DialogManager] Trying create dialog {}", name);
    BaseDialog* dialog = ResourcesProvider::DialogFactory->CreateDialog<BaseDialog>(name, *dialogsContainer);
    if (!dialog) throw std::logic_error("The dialog " + name + " cannot be shown");
    dialog->assetKey = asset;
    dialog->state = BaseDialog::State::Waiting;
    return *dialog;
}

std::shared_ptr<Completion> DialogManager::Open(BaseDialog& dialog, DialogOrder order) {
    const auto closed = std::make_shared<Completion>();
    if (dialog.state == BaseDialog::State::Closed) {  // it looked at its data and hid itself
        RemoveDialog(dialog);
        closed->Complete();
        return closed;
    }
    Entry entry{&dialog, closed, dialog.HiddenEvent.Subscribe([this](BaseDialog& hidden) { OnDialogHide(hidden); })};
    if (order == Queued && MustWait()) {
        dialog.Object().SetActive(false);
        queue.push_back(std::move(entry));
    } else {
        if (BaseDialog* top = Top()) Guard([&] { top->ToBackground(dialog.dialogType); }, top);
        NoteCover(dialog, true);
        DoShowDialog(std::move(entry));
    }
    return closed;
}

std::shared_ptr<Completion> DialogManager::ClosingOf(const BaseDialog& dialog) const {
    if (const auto open = std::ranges::find(dialogs, &dialog, &Entry::dialog); open != dialogs.end())
        return open->closed;
    if (const auto waiting = std::ranges::find(queue, &dialog, &Entry::dialog); waiting != queue.end())
        return waiting->closed;
    const auto closed = std::make_shared<Completion>();
    closed->Complete();
    return closed;
}

// The dialog is on the stack before its first hook runs, so that a hook may close it or open another.
void DialogManager::DoShowDialog(Entry entry) {
    BaseDialog& dialog = *entry.dialog;
    const std::shared_ptr<Completion> closed = entry.closed;
    EventAbout(dialog, AEvent::dialogOpened).Send();
    if (dialog.pauseGame) GameTime::AddTimeLock(this);
    entry.tabs = dialog.TabOpenEvent.Subscribe([](const std::string& tab) { DialogTabOpenEvent.Raise(tab); });
    dialogs.push_back(std::move(entry));
    hasDialog = true;

    shadow->MoveUnder(dialog.Object());
    shadow->SetLook(dialog.showShadow, dialog.transparentShadow, takesPictures);
    dialog.Object().SetActive(true);
    PlayEntrance(dialog);
    dialog.Show();

    if (!closed->HasEnded()) DialogShownEvent.Raise(dialog);
    if (Top() == &dialog) DialogChangeEvent.Raise(dialog);
}

void DialogManager::OnDialogHide(BaseDialog& dialog) {
    if (const auto waiting = Take(queue, dialog)) {
        RemoveDialog(dialog);
        return waiting->closed->Complete();
    }
    const bool wasOnTop = Top() == &dialog;
    const std::shared_ptr<Completion> closed = Take(dialogs, dialog)->closed;
    PVAnalyticsEvent event = EventAbout(dialog, AEvent::dialogClosed);
    event["duration"] = dialog.Lifetime();
    event.Send();
    if (takesPictures && wasOnTop && dialog.IsActiveInTree()) PlayExit(dialog, *dialogsContainer->Parent());
    dialog.Object().SetActive(false);
    DialogHiddenEvent.Raise(dialog);
    RemoveDialog(dialog);
    // Whatever the player's answer leads to comes before the dialogs that wait.
    if (dialogs.empty() && !queue.empty()) closed->Complete();
    ShowWhatFollows(dialog);
    closed->Complete();
}

void DialogManager::ShowWhatFollows(BaseDialog& hidden) {
    if (BaseDialog* top = Top()) {
        if (top->onForeground) return;
        Guard([&] { top->ToForeground(); }, top);
        if (Top() != top) return;
        shadow->MoveUnder(top->Object());
        shadow->SetLook(top->showShadow, top->transparentShadow, takesPictures);
        DialogChangeEvent.Raise(*top);
    } else if (!queue.empty() && !betweenStages) {
        ShowNextInQueue();
    } else if (std::exchange(hasDialog, false)) {
        GameTime::RemoveTimeLock(this);
        shadow->SetLook(false, false, false);
        AllDialogsHiddenEvent.Raise(hidden);
    }
}

bool DialogManager::MustWait() const {
    return betweenStages || !dialogs.empty() || TouchInput::Current().IsFingerDown();
}

void DialogManager::ShowNextInQueue() {
    Entry next = std::move(queue.front());
    queue.erase(queue.begin());
    NoteCover(*next.dialog, false);
    DoShowDialog(std::move(next));
}

// Were the next dialog in the queue to open now, it would be gone again before the player has seen it.
void DialogManager::LeaveStage() {
    betweenStages = true;
    std::vector<Ref<BaseDialog>> leaving;
    for (const std::vector<Entry>* entries : {&queue, &dialogs})
        for (const Entry& entry : *entries)
            if (entry.dialog->belongsToStage) leaving.push_back(entry.dialog);
    for (const Ref<BaseDialog>& dialog : leaving | std::views::reverse)
        if (dialog) dialog->Hide();
}

// The new stage has asked for the back key after the dialog that is still open.
void DialogManager::EnterStage() {
    betweenStages = false;
    if (BaseDialog* top = Top()) top->TakeBackKey();
    else if (!queue.empty()) ShowNextInQueue();
}

void DialogManager::RemoveDialog(BaseDialog& dialog) {
    ResourcesProvider::DialogFactory->Unload(dialog.assetKey.ToText());
    if (DialogFactory::IsPooling(dialog) && !dialog.isDestroyed) dialog.RemoveToPool();
    else dialog.Object().Destroy();
}

void DialogManager::HideAll() {
    const auto nextToAsk = [this] {
        const auto isOpen = [](const Entry& entry) { return entry.dialog->state == BaseDialog::State::Open; };
        const auto found = std::find_if(dialogs.rbegin(), dialogs.rend(), isOpen);
        return found == dialogs.rend() ? nullptr : found->dialog;
    };
    while (BaseDialog* dialog = nextToAsk()) dialog->Hide();
}

std::vector<std::string> DialogManager::GetCurrentDialogs() const {
    std::vector<std::string> names;
    for (const Entry& entry : dialogs) names.push_back(entry.dialog->AnalyticsName());
    return names;
}

}  // namespace UI
