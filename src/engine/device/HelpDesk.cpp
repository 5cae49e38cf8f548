#include "engine/device/HelpDesk.h"

#include "engine/core/Frame.h"
#include "engine/data/Json.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Files.h"

namespace {

constexpr const char* fileName = "help-desk.json";

}  // namespace

HelpDesk& HelpDesk::Current() { return Frame::Current().Room<HelpDesk>(); }

HelpDesk::HelpDesk() {
    if (!DataFolder::IsOpen() || !std::filesystem::exists(DataFolder::Root() / fileName)) return;
    Guard([this] {
        const std::string text = ReadFile(DataFolder::Root() / fileName);
        try {
            ReadJson(conversation, text, fileName);
        } catch (const DataError&) {
            DataFolder::KeepAside(fileName, text);
            throw;
        }
    });
}

void HelpDesk::Initialise() {
    if (status != HelpDeskStatus::InProgress) routines.StartRoutine(Start());
}

Routine HelpDesk::Start() {
    status = HelpDeskStatus::InProgress;
    if (behaviour.delay > 0) co_await RealSeconds(behaviour.delay);
    status = behaviour.startFails ? HelpDeskStatus::Failed : HelpDeskStatus::Initialised;
}

void HelpDesk::GetRequestUpdates(const std::function<void(std::optional<int>)>& callback) const {
    callback(behaviour.updatesFail ? std::nullopt : std::optional(conversation.unread));
}

bool HelpDesk::Write(std::string text) {
    Conversation changed = conversation;
    changed.messages.push_back({std::move(text), clocks.unixTime, true, fields});
    return Keep(std::move(changed));
}

void HelpDesk::Reply(std::string text) {
    Conversation changed = conversation;
    changed.messages.push_back({std::move(text), clocks.unixTime, false});
    ++changed.unread;
    Keep(std::move(changed));
}

void HelpDesk::MarkRead() {
    if (conversation.unread > 0) Keep({conversation.messages});
}

bool HelpDesk::Keep(Conversation changed) try {
    if (DataFolder::IsOpen()) WriteFile(DataFolder::Root() / fileName, WriteJson(changed));
    conversation = std::move(changed);
    return true;
} catch (const std::system_error&) {
    LogException();
    return false;
}
