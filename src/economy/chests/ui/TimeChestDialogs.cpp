#include "economy/chests/TimeChestManager.h"
#include "economy/chests/ui/TimeChestCard.h"
#include "economy/purchases/ui/ProductView.h"
#include "economy/rewards/RewardsManager.h"
#include "engine/ui/Toggle.h"
#include "ui/dialogs/Dialog.h"
#include "ui/elements/LocalFactory.h"

namespace App {

// The storage: a card for each place. One clock runs at a time, and the other chests wait for it.
class TimeChestsDialog : public UI::Dialog<> {
public:
    Ref<SceneObject> cardsContainer;
    FIELDS(TimeChestsDialog, Inherited<BaseDialog>(*this), cardsContainer)

private:
    void Prepare() override;
    void UpdateCards();

    std::vector<TimeChestCard*> cards;
};

// Warns before a level that all places are taken. It answers exactly once: no, unless the player agrees or frees a
// place.
class TimeChestAlertDialog : public UI::Dialog<TimeChestAlert> {
public:
    Ref<Button> confirm, storage;
    Ref<Toggle> doNotShowToggle;
    Ref<ProductView> productView;
    FIELDS(TimeChestAlertDialog, Inherited<BaseDialog>(*this), confirm, storage, doNotShowToggle, productView)

private:
    void Prepare() override;
    void OnHiding() override { Reply(false); }
    void Confirm();
    void Reply(bool mayStart);
};

namespace {

TimeChestManager& Chests() { return *AppManager::timeChests; }

class TimeChestDialogOpener : public Orvalib::BaseAppModule {
    void Prepare() override {
        UI::DialogManager& dialogs = *AppManager::dialogManager;
        untilDestroyed +=
            Chests().ShowStorageEvent.Subscribe([&] { dialogs.ShowDialog<TimeChestsDialog>({}, UI::Above); });
        untilDestroyed += Chests().AlertEvent.Subscribe(
            [&](const TimeChestAlert& alert) { dialogs.ShowDialog<TimeChestAlertDialog>(alert, UI::Above); });
        untilDestroyed += Chests().DepositOpenedEvent.Subscribe([&](bool inGarden) {
            if (inGarden) dialogs.HideAll();
            else if (auto* storage = dialogs.FindDialog<TimeChestsDialog>()) storage->Hide();
        });
        untilDestroyed += UI::DialogManager::DialogHiddenEvent.Subscribe([](UI::BaseDialog& dialog) {
            if (dynamic_cast<TimeChestsDialog*>(&dialog)) Chests().DialogHiddenEvent.Raise();
        });
    }
};

// The quests that are done, on the way to the next tier.
class TimeChestQuestBar : public UI::UiElementFeature {
public:
    Ref<Slider> progressBar;
    Ref<RectTransform> currentMarker;
    Ref<Label> currentStars, nextStars;
    Ref<UI::UiEntityView> nextTier;
    Ref<Orvalib::RichTextLocSync> text;
    FIELDS(TimeChestQuestBar, progressBar, currentMarker, currentStars, nextStars, nextTier, text)

private:
    void Subscribe() override {
        const TimeChestManager& chests = Chests();
        const int next = std::max(0, std::min(chests.CurrentTier() + 1, chests.MaxTier()));
        const float progress = Clamp01(chests.CurrentTierProgress());
        progressBar->SetNormalizedValue(progress);
        currentMarker->anchors.min.x = currentMarker->anchors.max.x = progress;
        currentStars->SetText(
            std::to_string(chests.IsMaxTier() ? chests.GetTierRequirement(next) : chests.CommonTierProgress()));
        nextStars->SetText(std::to_string(chests.GetTierRequirement(next)));
        nextTier->SetEntity(TimeChestManager::GetTimeChestType(next, 2));
        text->ShowKey(chests.IsMaxTier() ? "time_chests_dialog_text_best" : "time_chests_dialog_text");
    }
};

// One chest is ready, the clock of the second runs, and the third waits.
UI::NoDialogData FullStorage() {
    while (Chests().NewDepositsAvailable())
        Chests().AddDeposit(Chests().CreateDeposit(0, Chests().DepositsCount() % 3, false));
    Chests().TryGetDeposit(0)->unlocked = true;
    Chests().UnlockDeposit(Chests().TryGetDeposit(1), false);
    return {};
}

}  // namespace

COMPONENT(TimeChestDialogOpener)
COMPONENT(TimeChestQuestBar)
DIALOG(TimeChestsDialog, [] {
    if (Chests().DepositsCount() == 0) Chests().AddDeposit(Chests().CreateDeposit(0, 0, true));
    return UI::NoDialogData();
})
DIALOG_SAMPLE(TimeChestsDialog, full, FullStorage)
DIALOG(TimeChestAlertDialog, [] {
    return TimeChestAlert{{}, AppManager::rewards->GameLevel.Get(*AppManager::instance->GetLevel(6)).guaranteed};
})

void TimeChestsDialog::Prepare() {
    cards = UI::LocalFactory<TimeChestCard>(*cardsContainer).CreateMany(Chests().MaxDeposits());
    for (std::size_t slot = 0; slot < cards.size(); ++slot) cards[slot]->Object().name = fmt::format("slot{}", slot);
    UpdateCards();
    whileShown += Chests().DepositsCompositionChangeEvent.Subscribe([this] { UpdateCards(); });
    whileShown += Chests().DepositUpdateEvent.Subscribe([this](auto&) { UpdateCards(); });
    whileShown += Chests().DialogSettingsEvent.Subscribe([this] { UpdateCards(); });
}

void TimeChestsDialog::UpdateCards() {
    const auto is = [](int slot, TimeChestState state) {
        const SharedDeposit deposit = Chests().TryGetDeposit(slot);
        return deposit && deposit->State() == state;
    };
    bool isClockRunning = false;
    for (int slot = 0; slot < std::ssize(cards); ++slot) isClockRunning |= is(slot, TimeChestState::Unlocking);
    for (int slot = 0; slot < std::ssize(cards); ++slot)
        cards[slot]->Show(Chests().TryGetDeposit(slot), isClockRunning && is(slot, TimeChestState::Locked),
                          slot == 0 && Chests().DialogSettings().focusOnSlot);
}

void TimeChestAlertDialog::Prepare() {
    productView->SetData(data.reward);
    OnClick(confirm, [this] { Confirm(); });
    OnClick(storage, [] { Chests().ShowStorage(); });
    whileShown += Chests().DialogHiddenEvent.Subscribe([this] {
        if (Chests().NewDepositsAvailable()) Confirm();
    });
}

void TimeChestAlertDialog::Confirm() {
    if (doNotShowToggle->IsOn()) Chests().StopShowingAlert();
    Reply(true);
    Hide();
}

void TimeChestAlertDialog::Reply(bool mayStart) {
    if (const auto callback = std::exchange(data.callback, {})) callback(mayStart);
}

}  // namespace App
