#include "game/views/entity/EntityAnimators.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "game/data/AnimationsConfig.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {

COMPONENT(GameEntityDummyAnimator)
COMPONENT(GameEntityAnimator)
COMPONENT(GameEntityLegacyTriggerAnimator)
COMPONENT(FeatureVisibilityStateBehaviour)

namespace {

template <class Flag>
Flag& FlagNamed(std::vector<Flag>& flags, Symbol name) {
    const auto known = std::ranges::find(flags, name, &Flag::name);
    return known == flags.end() ? flags.emplace_back(name) : *known;
}

template <class Flag>
bool IsSet(const std::vector<Flag>& flags, Symbol name) {
    return std::ranges::any_of(flags, [&](const Flag& flag) { return flag.name == name && flag.value; });
}

Routine WhilePlaying(Ref<ClipPlayer> player) {
    while (player && player->IsActiveInTree() && player->IsPlaying()) co_await NextFrame();
}

}  // namespace

void IGameEntityAnimator::WaitForNextAnimationEnd(std::function<void()> callback) {
    waits.StartRoutine(CallAtEnd(std::move(callback)));
}

Routine IGameEntityAnimator::CallAtEnd(std::function<void()> callback) {
    co_await WaitForNextAnimationEnd();
    if (callback) callback();
}

void GameEntityAnimator::OnCreated() {
    if (!animator) animator = Object().Get<Animator>();
}

void GameEntityAnimator::OnEnabled() {
    // The state machine loses its parameters while the view is hidden, so set them again.
    for (const Flag& flag : bools) Push(flag);
    if (HasTrigger(AnimatorTrigger::Shake)) StartRoutine(ShakeAtRandom());
}

bool GameEntityAnimator::HasTrigger(Symbol trigger) const { return animator && animator->HasParameter(trigger); }

void GameEntityAnimator::Trigger(Symbol trigger) {
    // A trigger on a hidden view is dropped; it would otherwise fire later, when the view is shown.
    if (Object().IsActiveInTree()) Push({trigger, true});
}

void GameEntityAnimator::SetBool(Symbol name, bool value) { Push(FlagNamed(bools, name) = {name, value}); }
bool GameEntityAnimator::GetBool(Symbol name) const { return IsSet(bools, name); }

void GameEntityAnimator::Play(Symbol runningBool) {
    if (runningBools.empty())
        if (GameEntityView* view = Object().Get<GameEntityView>()) view->AskForUpdates();
    FlagNamed(runningBools, runningBool).renewed = true;
}

bool GameEntityAnimator::IsPlaying(Symbol runningBool) const { return IsSet(runningBools, runningBool); }

void GameEntityAnimator::OnWorldLateUpdate() {
    for (Flag& flag : runningBools) {
        flag.value = std::exchange(flag.renewed, false);
        Push(flag);
    }
}

void GameEntityAnimator::Push(const Flag& flag) {
    if (!HasTrigger(flag.name)) return;
    animator->SetEnabled(true);  // a state may have switched it off
    animator->SetBool(flag.name, flag.value);
}

Routine GameEntityAnimator::WaitForNextAnimationEnd() {
    if (animator) co_await animator->WaitForAnimationEnd();
}

Routine GameEntityAnimator::ShakeAtRandom() {
    const EggShake shake = AnimationsConfig::Current().eggShake;
    while (true) {
        co_await GameSeconds(Random::Cosmetic().Range(shake.minSecondsInterval, shake.maxSecondsInterval));
        Trigger(AnimatorTrigger::Shake);
    }
}

const Symbol* GameEntityLegacyTriggerAnimator::ClipFor(Symbol trigger) const {
    if (trigger == AnimatorTrigger::Creation || trigger == AnimatorTrigger::CreationSpecial)
        return animations.Find(AnimatorTriggerEnum::Creation);
    if (trigger == AnimatorTrigger::Disappear || trigger == AnimatorTrigger::DisappearByPurchase)
        return animations.Find(AnimatorTriggerEnum::Destruction);
    return nullptr;
}

void GameEntityLegacyTriggerAnimator::Trigger(Symbol trigger) {
    if (const Symbol* clip = ClipFor(trigger)) RequireComponent<ClipPlayer>().Play(*clip);
}

Routine GameEntityLegacyTriggerAnimator::WaitForNextAnimationEnd() { return WhilePlaying(Object().Get<ClipPlayer>()); }

void GameEntityLegacyTriggerAnimator::Reset() {
    ClipPlayer& player = RequireComponent<ClipPlayer>();
    player.Rewind();
    player.Stop();
}

void FeatureVisibilityStateBehaviour::OnCreated() {
    Animator* animator = Object().Get<Animator>();
    if (!animator) return LogError("{} has no Animator", Object().Path());
    const auto tell = [this](bool visible) {
        return [this, visible](Symbol name) {
            if (name == state) FeatureIsVisibleEvent.Raise(visible);
        };
    };
    subscriptions += animator->StateEnteredEvent.Subscribe(tell(true));
    subscriptions += animator->StateLeftEvent.Subscribe(tell(false));
}

}  // namespace Game
