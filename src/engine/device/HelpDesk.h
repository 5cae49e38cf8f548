#pragma once

#include <functional>
#include <optional>

#include "engine/core/Routine.h"
#include "engine/device/DeviceRecord.h"

ENUM(HelpDeskStatus, NotInitialised, InProgress, Initialised, Failed)

// The conversation between the player and support. This desk has nobody behind it: it keeps what the player writes in
// help-desk.json in the data folder, and sends nothing.
class HelpDesk {
public:
    using TicketFields = OrderedMap<std::string, std::string>;  // by the desk's number of each field

    struct Message {
        std::string text;
        UnixMoment time;
        bool fromPlayer = true;
        TicketFields fields;  // of a player's message: what was set when it was written
        FIELDS(Message, text, time, fromPlayer, fields)
    };

    static HelpDesk& Current();

    // The status becomes Initialised or Failed, at once or later.
    void Initialise();
    HelpDeskStatus Status() const { return status; }

    // Facts that are attached to a ticket. The player does not see them.
    void SetCustomFields(TicketFields value) { fields = std::move(value); }
    // Calls back with the number of unread replies, or with none for an error.
    void GetRequestUpdates(const std::function<void(std::optional<int> newComments)>& callback) const;

    // ---- For its screen ----

    const std::vector<Message>& Messages() const { return conversation->messages; }
    // False, and an error in the log, when the disk refuses it.
    bool Write(std::string text);
    void MarkRead();

    // ---- For tests ----

    struct Behaviour {
        double delay = 0;  // real seconds that initialising takes
        bool startFails = false, updatesFail = false;
    } behaviour;
    void Reply(std::string text);

private:
    struct Conversation {
        std::vector<Message> messages;
        int unread = 0;
        FIELDS(Conversation, messages, unread)
    };

    Routine Start();

    HelpDeskStatus status = HelpDeskStatus::NotInitialised;
    TicketFields fields;
    DeviceRecord<Conversation> conversation{"help-desk.json"};
    RoutineHolder routines;
};
