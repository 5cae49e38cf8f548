#include "ui/features/ButtonUiView.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/logs/BaseLogHandler.h"
#include "game/views/sound/SoundManager.h"
#include "ui/features/Highlights.h"

using namespace App;

namespace UI {

COMPONENT(ButtonUiView)

ButtonUiView::ButtonUiView() : buttonSound(Game::Sfx::ui_button) {}

// It listens from its creation on, so that it comes before a handler that closes the dialog.
void ButtonUiView::Init() {
    if (auto* button = Object().Get<Button>()) untilDestroyed += button->ClickEvent.Subscribe([this] { OnClick(); });
}

void ButtonUiView::OnClick() {
    if (const std::string name = AnalyticsName(); !name.empty())
        PVAnalyticsEvent(AEvent::buttonClick, {{"item", name}, {"context", AppManager::info->State()}}).Send();
    PlayClickSound();
    ClickEvent.Raise();
}

void ButtonUiView::PlayClickSound() const {
    if (playSound) Game::SoundManager::playSfx(buttonSound);
}

void ButtonUiView::SetFlareActive(bool value) {
    if (auto* flare = Feature<ImageFlareEffect>()) flare->SetPlaying(value);
}

// Reports the clicks of the button on its object without saying where the player is.
class ButtonAnalyticsUiView : public UiElementFeature {
public:
    std::string AnalyticsName;
    FIELDS(ButtonAnalyticsUiView, AnalyticsName)

private:
    void Init() override {
        untilDestroyed += Ref(Feature<ButtonUiView>())->ClickEvent.Subscribe([this] {
            if (!AnalyticsName.empty()) PVAnalyticsEvent(AEvent::buttonClick, {{"item", AnalyticsName}}).Send();
        });
    }
};
COMPONENT(ButtonAnalyticsUiView)

// The click sound for a rectangle that is no button.
class ButtonClickSoundHandler : public PointerHandler {
public:
    bool OnPress(const Touch&) override { return true; }
    void OnRelease(const Touch&, bool click) override {
        if (click) Game::SoundManager::playSfx(Game::Sfx::ui_button);
    }
};
COMPONENT(ButtonClickSoundHandler)

}  // namespace UI
