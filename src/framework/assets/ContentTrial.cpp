/*
 * Tracks one list of bundles from Begin to Pass; an id in `refused` blocks Pass, so a refused list
 * stays on trial with saves still held.
 */
#include "framework/assets/ContentTrial.h"

#include "engine/core/Frame.h"
#include "engine/device/Preferences.h"

namespace Orvalib {

ContentTrial& ContentTrial::Current() { return Frame::Current().Room<ContentTrial>(); }

void ContentTrial::Begin(std::string_view list, bool neverTried) {
    tried = list;
    isNew = neverTried;
    Preferences::Current().HoldOpen(this, true);
    if (!isNew) return;
    exceptions = LogEvent().Subscribe([this](LogType type, std::string_view text) {
        if (type == LogType::Exception && !isExcusing) Refuse(text);
    });
}

// Only the first reason is logged, since the id is in `refused` from then on.
void ContentTrial::Refuse(std::string_view reason) {
    if (IsRunning() && !IsRefused()) Refuse(tried, reason);
}

void ContentTrial::Refuse(std::string_view list, std::string_view reason) {
    refused.Add(std::string(list));
    LogError("The downloaded content is refused: {}", reason);
}

// Restoring the earlier value lets calls nest: an inner one does not end the outer one's excuse.
void ContentTrial::Excuse(const std::function<void()>& work) {
    const bool wasExcusing = std::exchange(isExcusing, true);
    Guard(work);
    isExcusing = wasExcusing;
}

// The id is cleared before the event, so listeners find no trial running.
void ContentTrial::Pass() {
    if (IsRefused()) return;
    tried.clear();
    exceptions.End();
    Preferences::Current().HoldOpen(this, false);
    PassedEvent.Raise();
}

}  // namespace Orvalib
