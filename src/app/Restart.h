#pragma once

#include "engine/core/Frame.h"

namespace App {

// Asks the program to end the game after this frame and to start it again, so that no module keeps anything.
struct Restart {
    static Restart& Current() { return Frame::Current().Room<Restart>(); }

    bool wanted = false;
    bool asNewPlayer = false;  // all saves and settings are deleted in between, but not what a developer has made
};

}  // namespace App
