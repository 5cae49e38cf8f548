// The tray of chests on the HUD. The dialog of a level's rewards shows it too.

#include "app/AppManager.h"
#include "app/localization/TimeFormat.h"
#include "economy/chests/TimeChestManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "framework/utils/TimeTools.h"
#include "ui/features/ButtonUiView.h"
#include "ui/features/UiEntityView.h"
#include "ui/hud/BaseHudView.h"

namespace App {
namespace {

class TimeChestsHudSlotView : public Component {
public:
    Ref<Animator> animator;
    Ref<UI::UiEntityView> chest;
    FIELDS(TimeChestsHudSlotView, animator, chest)

    void Show(const TimeChestDeposit* deposit) {
        constexpr const char* states[] = {"Closed", "Opening", "Open", "Open"};  // by TimeChestState
        const Symbol state(deposit ? states[static_cast<int>(deposit->State())] : "Empty");
        chest->SetEntity(deposit ? deposit->ChestType() : Game::EntityType());
        if (animator->State() != state) animator->Play(state);
    }
};

// The time that the next chest has left.
class TimeChestsHUDTimer : public Component {
public:
    Ref<Slider> slider;
    Ref<Label> label;
    FIELDS(TimeChestsHUDTimer, slider, label)

    void SetDeposit(SharedDeposit value) {
        deposit = std::move(value);
        timeLeftRounded = -1;
        OnUpdate();
    }

    void OnUpdate() override {
        if (!deposit || deposit->State() != TimeChestState::Unlocking) return;
        // Only when it would be seen, for each step lays out the HUD anew.
        if (const float progress = deposit->TimeProgress(); std::abs(progress - slider->NormalizedValue()) > 0.002f)
            slider->SetNormalizedValue(progress);
        const std::int64_t left = Orvalib::TimeTools::RoundSeconds(std::max<std::int64_t>(deposit->TimeLeft(), 0));
        if (std::exchange(timeLeftRounded, left) != left) label->SetText(TimeFormat::TimeDelta(left));
    }

private:
    SharedDeposit deposit;
    std::int64_t timeLeftRounded = -1;
};

enum class ChestHudViewState { Regular, New, Unlocking, Ready };  // the later one goes before the earlier

class TimeChestsHudView : public UI::BaseHudView {
public:
    Ref<UI::ButtonUiView> button;
    Ref<SceneObject> slots, newText, readyText, light;
    Ref<TimeChestsHUDTimer> timer;
    FIELDS(TimeChestsHudView, button, slots, newText, readyText, light, timer)

    UI::HudViewId Id() const override { return UI::HudViewId::TimeChests; }

private:
    void Subscribe() override {
        TimeChestManager& chests = *AppManager::timeChests;
        whileEnabled += button->ClickEvent.Subscribe([&chests] { chests.ShowStorage(); });
        whileEnabled += chests.DepositsCompositionChangeEvent.Subscribe([this] { UpdateState(); });
        whileEnabled += chests.DepositUpdateEvent.Subscribe([this](auto&) { UpdateState(); });
        UpdateState();
    }

    void UpdateState() {
        using enum ChestHudViewState;
        constexpr ChestHudViewState states[] = {New, Unlocking, Ready, Regular};  // by TimeChestState
        ChestHudViewState state = Regular;
        SharedDeposit soonest;
        int index = 0;
        for (TimeChestsHudSlotView* slot : slots->GetInTree<TimeChestsHudSlotView>()) {
            const SharedDeposit deposit = AppManager::timeChests->TryGetDeposit(index++);
            slot->Show(deposit.get());
            if (!deposit) continue;
            state = std::max(state, states[static_cast<int>(deposit->State())]);
            if (deposit->State() == TimeChestState::Unlocking &&
                (!soonest || deposit->TimeLeft() < soonest->TimeLeft()))
                soonest = deposit;
        }
        newText->SetActive(state == New);
        readyText->SetActive(state == Ready);
        light->SetActive(state == New || state == Ready);
        timer->Object().SetActive(state == Unlocking);
        timer->SetDeposit(soonest);
    }
};

}  // namespace

COMPONENT(TimeChestsHudSlotView)
COMPONENT(TimeChestsHUDTimer)
COMPONENT(TimeChestsHudView)

}  // namespace App
