#include "services/support/SupportManager.h"

#include "app/AppManager.h"
#include "economy/payments/PaymentSystem.h"
#include "engine/core/Version.h"
#include "engine/device/Device.h"
#include "engine/device/HelpDesk.h"
#include "framework/server/BackendServer.h"
#include "framework/utils/Constants.h"
#include "game/player/ProfileManager.h"
#include "services/support/SupportDeskHelper.h"

using namespace Orvalib;

namespace App {
namespace {

constexpr std::pair<PayerType, float> payerTypeMaxSpendValuesMap[] = {
    {PayerType::Rare, 10}, {PayerType::Medium, 100}, {PayerType::Hard, 500}};

const char* GetPayerTypeValue() {
    constexpr const char* values[] = {"", "rare_payer", "medium_payer", "hard_payer", "super_hard_payer"};
    return values[static_cast<int>(PayerTypeResolver::GetPayerType(AppManager::payment->GetTotalSpendUsd()))];
}

std::string_view GetPlatform() {
    using namespace Constants::Platform;
    if (GetPlatformString() != NONE) return GetPlatformString();
    return Device::Current().operatingSystemFamily == OperatingSystemFamily::Windows ? "windows" : "other";
}

}  // namespace

PayerType PayerTypeResolver::GetPayerType(float dollars) {
    if (dollars == 0) return PayerType::None;
    for (const auto& [type, bound] : payerTypeMaxSpendValuesMap)
        if (dollars < bound) return type;
    return PayerType::SuperHard;
}

APP_MODULE(SupportManager, support, profile, connectionStarter)

void SupportManager::Prepare() {
    untilDestroyed += AppManager::profile->UserIdUpdateEvent.Subscribe([this](const std::string& userId) {
        SupportDeskHelper::SetUserId(userId);
        SetTicketFields();
    });
}

Routine SupportManager::Init() {
    SetTicketFields();
    untilDestroyed += AppManager::payment->DeliveredEvent.Subscribe([this] { SetTicketFields(); });
    BackendServer& server = *AppManager::connection;
    untilDestroyed += server.ConnectionStatus.Subscribe([this](bool isOnline) { OnConnectionStatusChange(isOnline); });
    OnConnectionStatusChange(server.IsOnline());
    while (checking) co_await NextFrame();
    untilDestroyed += Frame::Current().FocusEvent.Subscribe([this](bool focused) {
        if (focused) CheckRequests();
    });
    isInitialized = true;
}

// The numbers are those of the custom fields in the help desk's account.
void SupportManager::SetTicketFields() const {
    HelpDesk::TicketFields fields;
    fields["27086262"] = "pv-android";
    fields["27086282"] = AppManager::profile->UserId().value_or("");
    fields["27100841"] = applicationVersion;
    fields["33951909"] = GetPlatform();
    fields["45343389"] = GetPayerTypeValue();
    HelpDesk::Current().SetCustomFields(std::move(fields));
}

void SupportManager::OnConnectionStatusChange(bool isOnline) {
    if (!isOnline) StopRoutine(checking);
    else if (!checking) checking = StartRoutine(InitialiseAndCheck());
}

Routine SupportManager::InitialiseAndCheck() {
    HelpDesk& desk = HelpDesk::Current();
    if (desk.Status() != HelpDeskStatus::Initialised) desk.Initialise();
    while (AppManager::connection->IsOnline() && desk.Status() == HelpDeskStatus::InProgress) co_await NextFrame();
    CheckRequests();
}

void SupportManager::CheckRequests() {
    const HelpDesk& desk = HelpDesk::Current();
    if (desk.Status() != HelpDeskStatus::Initialised || !AppManager::connection->IsOnline()) return;
    desk.GetRequestUpdates([this](std::optional<int> newComments) {
        if (!newComments) return;
        notifier.SetCount(*newComments);
        SupportStateUpdatedEvent.Raise();
    });
}

void SupportManager::DeactivateSupportView() {
    ViewEvent.Raise(false);
    CheckRequests();
}

}  // namespace App
