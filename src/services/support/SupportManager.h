#pragma once

#include "engine/data/Types.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/utils/INotifier.h"

namespace App {

// How much the player has spent, as support is told.
ENUM(PayerType, None, Rare, Medium, Hard, SuperHard)

namespace PayerTypeResolver {

PayerType GetPayerType(float dollars);

}

// The player's line to support. It tells the device's help desk who is writing, opens its screen, and counts the
// unread replies: at the start, when the game gets the focus back, and when the screen closes.
class SupportManager : public Orvalib::BaseAppModule {
public:
    void ActivateSupportView() { ViewEvent.Raise(true); }
    void DeactivateSupportView();
    // Asks the help desk for replies. Does nothing offline, or before the desk is initialised.
    void CheckRequests();

    int UnreadMessagesCount() const { return notifier.NotificationsCount(); }

    UI::Notifier notifier;
    Event<> SupportStateUpdatedEvent;  // after each check that has succeeded
    Event<bool> ViewEvent;             // the support screen is to open, or to close

    void Prepare() override;
    Routine Init() override;

private:
    void SetTicketFields() const;
    void OnConnectionStatusChange(bool isOnline);
    Routine InitialiseAndCheck();

    RoutineRef checking;
};

}  // namespace App
