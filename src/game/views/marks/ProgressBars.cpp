#include "game/views/marks/ProgressBars.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "framework/utils/EnumTools.h"
#include "game/core/GameYield.h"
#include "game/data/AnimationsConfig.h"
#include "game/touch/SelectionController.h"

namespace Game {

COMPONENT(GameProgressBar)
COMPONENT(GrowProgressBar)
COMPONENT(HealProgressBar)
COMPONENT(MistProgressBar)
COMPONENT(ProductionProgressBar)
WORLD_CONTROLLER(ProgressBarsController)

float GameProgressBar::Alpha() const { return group->alpha; }

void GameProgressBar::SetAlpha(float alpha) { group->alpha = alpha; }

float GameProgressBar::GetProgress() const { return bar->NormalizedValue(); }

void GameProgressBar::SetProgress(float progress) { bar->SetNormalizedValue(progress); }

void GameProgressBar::SetTitle(std::string_view text) {
    if (textField) textField->SetText(text);
}

void GameProgressBar::Reset() {
    bar->SetNormalizedValue(0);
    SetAlpha(1);
    EffectView::Reset();
}

void AnimatedProgressBar::Init(float shown, float full) {
    if (max == full && (current == shown || IsFilling())) return;
    Halt();
    current = shown;
    max = full;
    onlyNumbers = false;
    SetProgress(max > 0 ? current / max : 0);
    hidden = true;
    SetAlpha(0);
}

void AnimatedProgressBar::SetProgress(float progress) {
    GameProgressBar::SetProgress(progress);
    if (locKey.id.empty()) return;
    const std::string numbers = fmt::format("{}/{}", static_cast<int>(current), static_cast<int>(max));
    SetTitle(onlyNumbers ? numbers : fmt::format("{} {}", Orvalib::Loc::Str(locKey), numbers));
}

void AnimatedProgressBar::OnEnabled() {
    whileEnabled += Orvalib::Loc::LangChangeEvent().Subscribe([this] { SetProgress(GetProgress()); });
}

void AnimatedProgressBar::ShowWords(bool shown) {
    onlyNumbers = !shown;
    SetProgress(GetProgress());
}

void AnimatedProgressBar::PlayShowAnimationWhile(std::function<bool()> condition) {
    ShowWords(true);
    // A bar that is only fading out after being shown may be shown again.
    if (sequence && !fadingFromShow) return;
    if (textField) textField->SetEnabled(true);
    Begin(Show(std::move(condition)));
}

void AnimatedProgressBar::PlayFillAnimation(float to) {
    // The words of neighbouring heal bars would overlap, so they only show when the player taps the cell. What is not
    // full yet tells how much it has.
    if (hidden) onlyNumbers = true;
    if (textField) textField->SetEnabled(!onlyNumbers || to < max);
    Begin(Fill(to));
}

void AnimatedProgressBar::Begin(Routine next) {
    Halt();
    if (ClipPlayer* clips = Object().Get<ClipPlayer>(); clips)
        clips->Play("Show", hidden && !clips->IsPlaying("Filled") ? 0 : 1);
    hidden = false;
    SetAlpha(1);
    sequence = StartRoutine(std::move(next));
}

void AnimatedProgressBar::Halt() {
    StopRoutine(std::exchange(sequence, {}));
    tween.Kill();
    fadingFromShow = false;
}

Routine AnimatedProgressBar::Show(std::function<bool()> condition) {
    if (condition) co_await GameYield::WaitFor([&condition] { return !condition(); });
    else co_await GameYield::WaitFor(Config().showByTapDuration);
    fadingFromShow = true;
    co_await Fade(group, Config().showFadeOutDuration);
    hidden = true;
}

Routine AnimatedProgressBar::Fill(float to) {
    tween = Tween::Value(*this, GetProgress() * max, to, Config().fillDuration, [this](float value) {
                current = value;
                SetProgress(max > 0 ? value / max : 0);
            }).SetEase(Config().ease);
    co_await tween;
    if (to < max) co_await GameYield::WaitFor(Config().delayBeforeFadeOut);
    if (ClipPlayer* clips = Object().Get<ClipPlayer>()) clips->Play("Filled");
    hidden = true;
    co_await Fade(group, Config().fadeOutDuration);
    Complete();
}

void AnimatedProgressBar::Complete() {
    CompleteEvent.Raise();
    RemoveToPool();
}

void AnimatedProgressBar::Reset() {
    Halt();
    max = current = 0;
    hidden = true;
    GameProgressBar::Reset();
}

const ProgressBarAnimation& GrowProgressBar::Config() const { return AnimationsConfig::Current().growBarAnimation; }

const ProgressBarAnimation& HealProgressBar::Config() const { return AnimationsConfig::Current().healBarAnimation; }

const ProgressBarAnimation& ProductionProgressBar::Config() const {
    return AnimationsConfig::Current().productionBarAnimation;
}

void MistProgressBar::Init(int shown, int full) {
    max = full;
    to = shown;
    Display(static_cast<float>(shown));
}

void MistProgressBar::Display(float value) {
    SetProgress(max > 0 ? value / static_cast<float>(max) : 0);
    SetTitle(Orvalib::Loc::Str(key, static_cast<int>(value), max));
}

void MistProgressBar::PlayFillAnimation(int value) {
    if (std::min(value, max) <= to) return;
    to = std::min(value, max);
    StopRoutines();
    Tween::KillAll(*this);
    StartRoutine(Fill());
}

Routine MistProgressBar::Fill() {
    co_await GameYield::WaitFor([this] { return !pauseAnimations; });
    const MistBarAnimation& config = AnimationsConfig::Current().mistBarAnimation;
    const float from = GetProgress() * static_cast<float>(max);
    const auto display = [this](float value) { Display(value); };
    co_await Tween::Value(*this, from, static_cast<float>(to), config.duration, display).SetEase(config.ease);
    CompleteEvent.Raise();
}

void MistProgressBar::Reset() {
    StopRoutines();
    Tween::KillAll(*this);
    GameProgressBar::Reset();
}

Symbol ProgressBarsController::TemplateOf(ProgressBarTypes type) {
    return Symbol("Bar_" + Orvalib::EnumTools::NameOf(type));
}

void ProgressBarsController::Follow(GameProgressBar& bar, GameEntity& entity) {
    bar.Root().follow = true;
    bar.Root().SetTarget(&entity);
}

bool ProgressBarStrategy::Check(GameEntity& entity) {
    const std::optional<float> now = progress(entity);
    if (!now) {
        KillBar(entity);
        return false;
    }
    if (AnimatedProgressBar* bar = GetBar(entity, *now))
        bar->PlayShowAnimationWhile([shown = &entity] {
            const SelectionController* selection = GameManager::current->selectionController;
            return selection && selection->CurrentTarget() == shown;
        });
    return true;
}

void ProgressBarStrategy::UpdateProgressBar(GameEntity& entity) {
    const Held* held = barsMap.Find(&entity);
    if (!held || !held->bar) return;
    const std::optional<float> now = progress(entity);
    if (!now) KillBar(entity);
    else if (!held->bar->IsHidden() && !held->bar->IsFilling()) held->bar->SetProgress(*now);
}

void ProgressBarStrategy::UpdateAll() {
    for (auto [key, held] : barsMap) UpdateProgressBar(*held.entity);
}

void ProgressBarStrategy::PlayLeap(GameEntity& entity, float progressBefore) {
    const std::optional<float> now = progress(entity);
    if (AnimatedProgressBar* bar = now ? GetBar(entity, progressBefore) : nullptr) bar->PlayFillAnimation(*now);
}

void ProgressBarStrategy::KillBar(const GameEntity& entity) {
    if (const Held* held = barsMap.Find(&entity); held && held->bar) held->bar->RemoveToPool();
    barsMap.Remove(&entity);
}

AnimatedProgressBar* ProgressBarStrategy::GetBar(GameEntity& entity, float shown) {
    if (const Held* held = barsMap.Find(&entity); held && held->bar) {
        held->bar->SetProgress(shown);
        return held->bar.Get();
    }
    ProgressBarsController* bars = GameManager::current->Get<ProgressBarsController>();
    auto* bar = bars && !entity.destroyed ? bars->ShowBar<AnimatedProgressBar>(type, entity) : nullptr;
    if (!bar) return nullptr;
    bar->Init(shown);
    barsMap[&entity] = {&entity, bar, bar->CompleteEvent.Subscribe([this, key = &entity] { barsMap.Remove(key); })};
    return bar;
}

}  // namespace Game
