/*
 * Takes service calls in through Add, setting them aside while held and moving them on to the kept
 * queue in order at release.
 */
#include "analytics/adapters/OutsideServices.h"

#include "engine/core/Frame.h"

namespace Orvalib {

static constexpr std::size_t mostCalls = 1000;

std::string OutsideServices::Call::ToString() const {
    return fmt::format("{}.{} {}", service, method, arguments.ToJson());
}

OutsideServices& OutsideServices::Current() { return Frame::Current().Room<OutsideServices>(); }

void OutsideServices::Add(Call call) {
    if (isHeld) waiting.push_back(std::move(call));
    else Keep(std::move(call));
}

void OutsideServices::Hold(bool hold) {
    isHeld = hold;
    if (isHeld) return;
    for (Call& call : std::exchange(waiting, {})) Keep(std::move(call));
}

void OutsideServices::Keep(Call call) {
    // The 1001st call pushes out the first, so the newest ones stay.
    if (calls.size() == mostCalls) calls.pop_front();
    calls.push_back(std::move(call));
}

}  // namespace Orvalib
