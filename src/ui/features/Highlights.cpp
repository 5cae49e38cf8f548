/*
 * Switches an element's highlight and runs a sweep of light over an image. Both features keep the
 * wanted state in a field and apply it again in Subscribe, so it outlasts a time spent disabled.
 * The sweep is a coroutine that exists only between Subscribe and Unsubscribe.
 */
#include "ui/features/Highlights.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/ScopeExit.h"

namespace UI {

COMPONENT(UiHighlightView)
COMPONENT(UiHighlightEffect)
COMPONENT(ImageFlareEffect)

void UiHighlightView::SetHighlighted(bool value) {
    if (std::exchange(highlighted, value) != value) UpdateView();
}

void UiHighlightView::UpdateView() {
    if (animator) animator->SetBool("highlighted", highlighted);
    else if (content) content->SetActive(highlighted);
}

void ImageFlareEffect::SetPlaying(bool value) {
    playing = value;
    if (!playing) StopRoutine(sweeping);
    else if (!sweeping && IsSubscribed()) sweeping = StartRoutine(Sweep());
}

Routine ImageFlareEffect::Sweep() {
    constexpr double sweepSeconds = 0.7;
    // Clears the band also when the routine is stopped in mid-sweep. It holds its own Ref, because
    // the image may be gone by then.
    const ScopeExit clear([image = maskReference] {
        if (image) image->effect = {};
    });
    for (bool waits = !playImmediately;; waits = true) {
        if (waits) co_await Seconds(Lerp(timeInterval.min, timeInterval.max, Random::Cosmetic().Value()));
        for (double passed = 0; passed < sweepSeconds; passed += clocks.engineDelta) {
            // Runs from 0 to just under 1: 0.35 of 0.7 seconds gives 0.5.
            const auto position = static_cast<float>(passed / sweepSeconds);
            maskReference->effect = {Effect::Kind::Shining, 0.6f, position, 2};
            co_await NextFrame();
        }
        maskReference->effect = {};
    }
}

}  // namespace UI
