#include "engine/device/HelpDesk.h"

#include "engine/core/Frame.h"

HelpDesk& HelpDesk::Current() { return Frame::Current().Room<HelpDesk>(); }

void HelpDesk::Initialise() {
    if (status != HelpDeskStatus::InProgress) routines.StartRoutine(Start());
}

Routine HelpDesk::Start() {
    status = HelpDeskStatus::InProgress;
    if (behaviour.delay > 0) co_await RealSeconds(behaviour.delay);
    status = behaviour.startFails ? HelpDeskStatus::Failed : HelpDeskStatus::Initialised;
}

void HelpDesk::GetRequestUpdates(const std::function<void(std::optional<int>)>& callback) const {
    callback(behaviour.updatesFail ? std::nullopt : std::optional(conversation->unread));
}

bool HelpDesk::Write(std::string text) {
    Conversation changed = *conversation;
    changed.messages.push_back({std::move(text), clocks.unixTime, true, fields});
    return conversation.Keep(std::move(changed));
}

void HelpDesk::Reply(std::string text) {
    Conversation changed = *conversation;
    changed.messages.push_back({std::move(text), clocks.unixTime, false});
    ++changed.unread;
    conversation.Keep(std::move(changed));
}

void HelpDesk::MarkRead() {
    if (conversation->unread > 0) conversation.Keep({conversation->messages});
}
