/*
 * Flies pieces of a currency between a place on the screen and the counter, and moves the shown
 * number in step with them. Collected money, from the event or from a direct call, meets in
 * StartCollect and is counted up as pieces land. A spend goes through TakeSpend and is counted
 * down as pieces leave. Both routines hold a Contribution of the CurrencyStorageView until their
 * last piece has ended, so the view ignores the wallet meanwhile. They must therefore begin before
 * the wallet changes, or the amount would show twice.
 */
#include "ui/currencies/CurrencyStorageAnimationController.h"

#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/ScopeExit.h"
#include "engine/ui/Canvas.h"
#include "game/data/AnimationsConfig.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/money/CurrencySpend.h"
#include "game/touch/InputTools.h"
#include "game/views/effects/BaseFx.h"
#include "game/views/sound/MergeSounds.h"
#include "game/views/sound/SoundManager.h"
#include "ui/currencies/CurrencyStorageView.h"
#include "ui/features/PriceView.h"

using namespace Game;

namespace UI {
namespace {

constexpr float widestBow = 0.16f;  // of the way, to either side: no two pieces fly the same line

Vector2 MiddleOf(RectTransform& rectangle) {
    const auto corners = rectangle.WorldCorners();
    return (corners[0] + corners[2]) / 2.f;
}

// Waiting for them in turn takes as long as the longest one, since a routine that has already
// ended costs no frame. The list is taken by value because this routine outlives the call that
// passed it.
Routine UntilEnded(std::vector<RoutineRef> routines) {
    for (const RoutineRef& routine : routines)
        while (routine) co_await NextFrame();
}

// The curve is read at the share of launches already made: unit 5 of 10 reads it at 0.5. The
// amount must not be 0.
float GapAfter(int unit, int amount, const Curve& gapCurve) {
    return gapCurve.Evaluate(static_cast<float>(unit) / static_cast<float>(amount));
}

// The gaps between all launches add up to the time constraint at most.
float CalculateMaxGapByTimeConstraint(int amount, const CurrencySpendAnimationConfig& config) {
    // With a curve that is 1 throughout, 10 units and a constraint of 2 seconds, the sum is 10 and
    // the gap at most 0.2 seconds. For 2 units it could be 1 second, so motionGapMax decides if it
    // is smaller. A constraint of 0 sets no limit, and a sum of 0 must not be divided by.
    float sum = 0;
    for (int unit = 0; unit < amount; ++unit) sum += GapAfter(unit, amount, config.motionGapCurve);
    return config.timeConstraint > 0 && sum > 0 ? std::min(config.timeConstraint / sum, config.motionGapMax)
                                                : config.motionGapMax;
}

}  // namespace

COMPONENT(CurrencyStorageAnimationController)

struct CurrencyStorageAnimationController::Flight {
    // A template, because the configs for collecting and for spending are separate types that
    // share these field names. What the flight needs is copied, so it does not depend on the
    // config's lifetime.
    template <class Config>
    Flight(const Config& config, Vector2 from, Ref<RectTransform> to, std::function<void()> arrived)
        : piece(config.motionPrefab.Text()),
          speed(config.motionSpeed),
          scale(config.motionScale),
          speedCurve(config.speedCurve),
          scaleCurve(config.motionScaleCurve),
          from(from),
          to(to),
          arrived(std::move(arrived)) {}

    Symbol piece;
    float speed, scale;
    Curve speedCurve, scaleCurve;
    Vector2 from;
    Ref<RectTransform> to;  // it may move, and go
    std::function<void()> arrived;
};

void CurrencyStorageAnimationController::Init() { storage = Object().Get<CurrencyStorageView>(); }

void CurrencyStorageAnimationController::Subscribe() {
    whileEnabled +=
        CurrencyController::CollectedEvent.Subscribe([this](const std::string& currency, Vector3 from, int amount) {
            ShowCollectAnimation(currency, from, amount);
        });
    whileEnabled +=
        CurrencyController::SpendEvent.Subscribe([this](CurrencySpendParameters& spend) { TakeSpend(spend); });
}

SceneObject& CurrencyStorageAnimationController::Sky() const { return Object().GetInParents<Canvas>()->Object(); }

void CurrencyStorageAnimationController::ShowCollectAnimation(const std::string& currency, Vector3 worldPosition,
                                                              int amount) {
    // The board and the interface have different worlds, so the point goes from one to the other
    // by way of the screen.
    StartCollect(currency, Canvas::Around(Object())->ScreenToWorld(InputTools::WorldToScreen(worldPosition)), amount);
}

void CurrencyStorageAnimationController::ShowCollectAnimation(const std::string& currency, RectTransform& source,
                                                              int amount, Vector2 offset) {
    StartCollect(currency, MiddleOf(source) + offset, amount);
}

void CurrencyStorageAnimationController::StartCollect(const std::string& currency, Vector2 from, int amount) {
    // The currencies of events, "Currency_ID", share the row "Currency".
    const auto& configs = AnimationsConfig::Current().currenciesAnimationConfig;
    const CurrencyAnimationConfig* config = configs.Find(currency);
    // The full name comes first, so an event's currency can have a row of its own. Otherwise
    // "Currency_7" falls back to "Currency".
    if (!config) config = configs.Find(currency.substr(0, currency.find('_')));
    // The amount must be positive for the division into portions. The currency is compared because
    // the event reports every currency, while this counter shows one.
    if (config && amount > 0 && IsActiveInTree() && currency == storage->currency)
        StartRoutine(CollectAnimation(*config, from, amount));
}

Routine CurrencyStorageAnimationController::CollectAnimation(CurrencyAnimationConfig config, Vector2 from, int amount) {
    // The address of the routine's own copy of the config serves as the owner, so animations that
    // overlap hold the counter independently.
    const Contribution counting = storage->AddAnimation(&config);
    std::vector<RoutineRef> parts{StartRoutine(Burst(config.destroyPrefab.Text(), from))};
    const int motions = std::clamp(config.maximumFXMotions, 1, amount);
    // Division rounded up, so that the pieces suffice for the whole amount. For 10 units and at
    // most 4 motions a portion is 3, and the pieces carry 3, 3, 3 and 1. With at most 6 motions a
    // portion is 2, and 5 pieces do.
    const int portion = (amount - 1) / motions + 1;
    const Sfx sound = CurrencySounds::Of(config.currencyAnimationType).count;
    co_await Seconds(config.waitBeforeFirstMove);

    for (int started = 1; amount > 0; ++started, amount -= portion) {
        const auto arrived = [this, sound, share = std::min(amount, portion)] {
            storage->PlayBlinkAnimation();
            SoundManager::playSfx(sound);
            storage->Count(share);
        };
        parts.push_back(StartRoutine(Fly({config, from, &storage->AnimationTarget(), arrived})));
        co_await Seconds(GapAfter(started, motions, config.motionGapCurve) * config.motionGap);
    }
    // Keeps the hold on the counter until the last piece has landed. Released earlier, the view
    // would jump to the wallet's amount and later arrivals would find it no longer counting.
    co_await UntilEnded(std::move(parts));
}

void CurrencyStorageAnimationController::TakeSpend(CurrencySpendParameters& spend) {
    const auto* config = AnimationsConfig::Current().currenciesSpendAnimationConfig.Find(spend.currency);
    if (!config || spend.taken || !spend.targetTransform || spend.currency != storage->currency) return;
    // The spend comes by reference, so the mark reaches whoever raised the event and keeps another
    // listener from taking it too. From here on the callback is owed by SpendAnimation.
    spend.taken = true;
    StartRoutine(SpendAnimation(*config, spend.targetTransform, spend.amount, spend.callback));
}

// One piece flies for each unit. Units that are due in the same frame share one, so a high price takes no longer.
Routine CurrencyStorageAnimationController::SpendAnimation(CurrencySpendAnimationConfig config,
                                                           Ref<RectTransform> target, int amount,
                                                           std::function<void()> callback) {
    // Runs however the routine ends, also when it is stopped halfway. It is declared first and so
    // runs last, after the hold on the counter has been released.
    const ScopeExit answer([&callback] {
        if (callback) callback();
    });
    const Contribution counting = storage->AddAnimation(&config);
    const auto arrived = [target] {
        if (target) EffectOf(target->Object()).PlaySplash();
        SoundManager::playSfx(Sfx::ui_compass_use);
    };
    const float gap = CalculateMaxGapByTimeConstraint(amount, config);
    // Not game time: most spends begin in a dialog, which has stopped it.
    co_await Seconds(config.waitBeforeFirstMove);

    std::vector<RoutineRef> parts;
    EngineMoment due = clocks.engine;
    for (int unit = 0; unit < amount;) {
        const int first = unit;
        // Takes at least one unit, then all others that are already due. With gaps of 8 ms and
        // frames of 20 ms, the first piece stands for 1 unit. At 20 ms the due time moves from 8
        // to 16 to 24, so the second stands for 2.
        while (unit < amount && (unit == first || due <= clocks.engine))
            due = due + GapAfter(unit++, amount, config.motionGapCurve) * gap;
        // The difference is negative: a piece for 2 units lowers the counter by 2 as it leaves.
        storage->Count(first - unit);
        parts.push_back(StartRoutine(Fly({config, MiddleOf(storage->AnimationTarget()), target, arrived})));
        co_await At(due);
    }
    co_await UntilEnded(std::move(parts));
    // The counter's hold and the callback wait for this delay as well.
    co_await Seconds(config.delayAfter);
}

Routine CurrencyStorageAnimationController::Fly(Flight flight) {
    // A target that is gone before the start ends the flight without a call to arrived.
    if (!flight.to) co_return;
    const Ref<ParticlesWithTrailComponent> piece =
        &Template::Get(flight.piece).Instantiate<ParticlesWithTrailComponent>(Sky());
    const ScopeExit fade([piece] {
        if (piece) piece->DestroyWhenPossible();
    });
    // Only the head grows: a trail that is scaled would leave its line.
    SceneObject& head = piece->particles->Object();
    const float firstScale = head.localScale.x, bow = Random::Cosmetic().Range(-widestBow, widestBow);
    // The duration is fixed at the start: 900 units at a speed of 600 take 1.5 seconds. A target
    // that moves later bends the path but does not change the time.
    const double seconds = glm::distance(flight.from, MiddleOf(*flight.to)) / flight.speed;
    piece->Object().SetPosition({flight.from, 0});
    piece->particles->sprites = {CurrencyIcon::Of(storage->currency)};
    piece->Play();

    // Both references are tested again after every frame, because the piece or the target may have
    // been destroyed during the wait.
    for (const EngineMoment start = clocks.engine; piece && flight.to && clocks.engine - start < seconds;) {
        const auto share = static_cast<float>((clocks.engine - start) / seconds);
        const Vector2 way = MiddleOf(*flight.to) - flight.from;
        // A vector at right angles to the way and of the same length, scaled by the bow. The sine
        // is 0 at both ends and 1 halfway, so a way of 500 with a bow of 0.1 strays by 50 at most
        // and still meets its target.
        const Vector2 aside = Vector2(-way.y, way.x) * bow * std::sin(share * std::numbers::pi_v<float>);
        piece->Object().SetPosition({flight.from + way * flight.speedCurve.Evaluate(share) + aside, 0});
        head.localScale = Vector3(LerpUnclamped(firstScale, flight.scale, flight.scaleCurve.Evaluate(share)));
        co_await NextFrame();
    }
    // Also reached when the piece or the target vanished on the way, so a collected share is still
    // counted.
    flight.arrived();
}

Routine CurrencyStorageAnimationController::Burst(Symbol effect, Vector2 at) {
    if (effect.IsEmpty()) co_return;
    const Ref<ParticleSystem> burst = &Template::Get(effect).Instantiate<ParticleSystem>(Sky());
    const ScopeExit remove([burst] {
        if (burst) burst->Object().Destroy();
    });
    burst->Object().SetPosition({at, 0});
    // The effect may be destroyed from outside, which ends the wait just as its last particle
    // does.
    co_await Until([burst] { return !burst || !burst->IsAlive(); });
}

}  // namespace UI
