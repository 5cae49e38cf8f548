#include "ui/messages/GameMessageView.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameYield.h"
#include "game/tools/AnimationHelpers.h"
#include "game/views/sound/SoundManager.h"

using Orvalib::Loc;

namespace UI {

COMPONENT(GameMessageView)
COMPONENT(KORibbonLocalizedText)

static constexpr float leastSeconds = 3, longestAnimation = 15;

void GameMessageView::SetCustomLabel(const std::string& localizationId) {
    if (!labelLocSync) return;
    labelLocSync->key = localizationId;
    labelLocSync->UpdateValue();
}

Routine GameMessageView::Play() {
    Game::SoundManager::playSfx(sound);
    co_await Seconds(leastSeconds);
    co_await WaitForAnimation();
    complete = true;
    CompleteEvent.Raise();
}

Routine GameMessageView::WaitForAnimation() {
    if (const ClipPlayer* clips = Object().Get<ClipPlayer>()) {
        while (clips->IsPlaying()) co_await NextFrame();
    } else if (const auto* running = Object().FirstInTree<Game::AnimatedFlagSwitch>()) {
        co_await Game::GameYield::WaitFor(longestAnimation, {}, [running] { return !running->IsActive(); });
        if (running->IsActive()) LogError("Game message animation time is too long");
    }
}

void KORibbonLocalizedText::SetCustomLabel(const std::string& localizationId) {
    GameMessageView::SetCustomLabel(localizationId);
    ribbonText->SetText(Loc::Str("key_object_restore", Loc::Str(localizationId)));
}

}  // namespace UI
