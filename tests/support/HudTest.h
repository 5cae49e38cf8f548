#pragma once

#include "engine/ui/Label.h"
#include "tests/support/GameTest.h"
#include "ui/hud/BaseGameUI.h"

// A new player in a garden that is swept, with the HUD at rest.
struct HudTest : GameTest {
    HudTest() { Play("start; sweep; wait 0.5"); }

    static UI::HudController& Hud() { return *UI::BaseGameUI::Current()->hud; }
    // By its path from the HUD.
    static SceneObject& Part(std::string_view path) { return *Ref(Hud().Object().FindChild(path)); }
    static std::string TextOf(std::string_view path) { return Ref(Part(path).FirstInTree<Label>())->Text(); }
};
