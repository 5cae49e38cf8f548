#pragma once

#include "framework/modules/BaseAppModule.h"

namespace App {

// For builds that must not be played offline: without the server's summary, loading stops for good under an alert. It
// takes part only if the start scene holds it, which the shipped one does not.
class LoadingBlockManager : public Orvalib::BaseAppModule {
public:
    LoadingBlockManager();

    Routine Init() override;

private:
    static void ShowAlert();
};

}  // namespace App
