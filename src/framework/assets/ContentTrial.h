#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/Event.h"
#include "engine/data/OrderedMap.h"

namespace Orvalib {

// Content that did not come with the program is on trial from the moment it is handed out until a stage has run on it.
// Meanwhile no save reaches the disk. If it is refused, the program starts the game again without it, and nothing that
// the refused content did to the player's saves remains.
class ContentTrial {
public:
    static ContentTrial& Current();

    // Starts the trial of the list of bundles with this id. If the list has never run a stage (`isNew`), any exception
    // refuses it.
    void Begin(std::string_view list, bool isNew);
    bool IsRunning() const { return !tried.empty(); }
    bool IsOfNewList() const { return IsRunning() && isNew; }

    // Does nothing without a trial: the shipped content has no fallback.
    void Refuse(std::string_view reason);
    // The same for a list that is not in use yet.
    void Refuse(std::string_view list, std::string_view reason);
    bool IsRefused() const { return IsRunning() && refused.Contains(tried); }
    // For a feature that the game can do without, and that sets its faulty parts aside itself: the errors that
    // `work` logs while the content is handed out, and its exceptions, refuse nothing.
    void Excuse(const std::function<void()>& work);
    bool IsExcusing() const { return isExcusing; }
    // Called when a stage has run, which ends the trial. Without a trial it only raises the event.
    void Pass();
    Event<> PassedEvent;

    OrderedSet<std::string> refused;  // the ids of all lists that this program is known to refuse

private:
    std::string tried;  // the id of the list on trial
    bool isNew = false, isExcusing = false;
    Subscription exceptions;
};

}  // namespace Orvalib
