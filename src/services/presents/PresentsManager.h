#pragma once

#include "framework/modules/BaseAppModule.h"
#include "services/Protocol.h"

namespace App {

// Gives the presents that come with the server's summary: it has the server confirm each, shows it in the garden as
// soon as that disturbs nothing, and hands it out when the player accepts. It remembers none.
// ServerActionHandlerPresent keeps them, by the events, and asks for each once in a run.
class PresentsManager : public Orvalib::BaseAppModule {
public:
    // Gives the presents one after the other. Without `confirm` the server is not asked.
    void GivePresents(std::vector<PresentData> presents, bool confirm);

    Event<const PresentData&> PresentConfirmedEvent;
    // In the frame in which it is handed out. What the game cannot give yet is still in it.
    Event<const PresentData&> PresentTakenEvent;

private:
    Routine GivePresentsCoroutine(std::vector<PresentData> presents, bool confirm);
    Routine GivePresentCoroutine(PresentData present, bool confirm);
    void ShowPresentDialog(PresentData present);
};

}  // namespace App
