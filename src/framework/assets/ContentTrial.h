#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "engine/core/Event.h"

namespace Orvalib {

// The lists of bundles, in the order in which a start tries them.
enum class BundleSource { Summary, Saved, Shipped };

// Content that did not come with the program is on trial from the moment it is handed out until a stage has run on it.
// Meanwhile no save reaches the disk. If it is refused, the program starts the game again with the next source, and
// nothing that the refused content did to the player's saves remains.
class ContentTrial {
public:
    static ContentTrial& Current();

    // Starts the trial of downloaded content. If the list has never run a stage (`isNew`), any exception refuses it.
    void Begin(BundleSource source, bool isNew);
    bool IsRunning() const { return source.has_value(); }
    bool IsOfNewList() const { return IsRunning() && isNew; }

    // Does nothing without a trial: the shipped content has no fallback.
    void Refuse(std::string_view reason);
    // For a feature that the game can do without, and that sets its faulty parts aside itself: the errors that
    // `work` logs while the content is handed out, and its exceptions, refuse nothing.
    void Excuse(const std::function<void()>& work);
    bool IsExcusing() const { return isExcusing; }
    // Called when a stage has run, which ends the trial. Without a trial it only raises the event.
    void Pass();
    Event<> PassedEvent;

    BundleSource firstSource = BundleSource::Summary;  // of this start
    std::optional<BundleSource> fallback;              // after a refusal: the first source of the next start

private:
    std::optional<BundleSource> source;
    bool isNew = false, isExcusing = false;
    Subscription exceptions;
};

}  // namespace Orvalib
