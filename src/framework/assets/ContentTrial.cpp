#include "framework/assets/ContentTrial.h"

#include "engine/core/Frame.h"
#include "engine/device/Preferences.h"

namespace Orvalib {

ContentTrial& ContentTrial::Current() { return Frame::Current().Room<ContentTrial>(); }

void ContentTrial::Begin(BundleSource tried, bool neverTried) {
    source = tried;
    isNew = neverTried;
    Preferences::Current().HoldOpen(this, true);
    if (!isNew) return;
    exceptions = LogEvent().Subscribe([this](LogType type, std::string_view text) {
        if (type == LogType::Exception && !isExcusing) Refuse(text);
    });
}

void ContentTrial::Refuse(std::string_view reason) {
    if (!source || fallback) return;
    const bool offered = source == BundleSource::Summary;
    fallback = offered ? BundleSource::Saved : BundleSource::Shipped;
    LogError("The {} content is refused: {}", offered ? "offered" : "saved", reason);
}

void ContentTrial::Excuse(const std::function<void()>& work) {
    const bool wasExcusing = std::exchange(isExcusing, true);
    Guard(work);
    isExcusing = wasExcusing;
}

void ContentTrial::Pass() {
    if (fallback) return;
    source.reset();
    exceptions.End();
    Preferences::Current().HoldOpen(this, false);
    PassedEvent.Raise();
}

}  // namespace Orvalib
