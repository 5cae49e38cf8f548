#pragma once

#include <string>

#include "engine/core/Frame.h"

namespace App {

// What `./play --editor` hands to the level editor.
struct EditorLaunch {
    static EditorLaunch& Current() { return Frame::Current().Room<EditorLaunch>(); }

    bool isFirstStage = false;
    // The local backend, and the token that was made up for it. Both hold for this run only, and are stored nowhere.
    std::string server, token;
};

}  // namespace App
