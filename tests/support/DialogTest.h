#pragma once

#include "engine/ui/Label.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/TouchTest.h"
#include "ui/dialogs/Dialog.h"

// The real modules without a stage, and a finger for their dialogs.
struct DialogTest : TouchTest {
    // The object of the top dialog whose path ends so.
    SceneObject& Part(const std::string& path) {
        for (auto* each : Ref(dialogs.Top())->Object().GetInTree<RectTransform>(SceneObject::Inactive::Include))
            if (each->Object().Path().ends_with("/" + path)) return each->Object();
        throw std::logic_error("the dialog has no " + path);
    }
    std::string TextOf(const std::string& path) { return Ref(Part(path).FirstInTree<Label>())->Text(); }

    // Waits until the dialog has come to rest, and taps the middle of a part.
    void Click(const std::string& path) {
        Wait(0.3);
        RectTransform& rectangle = *RectTransform::Of(Part(path));
        Tap(rectangle.ScreenPoint(rectangle.LocalRect().Center()));
    }
    void TapShadow() { Wait(0.3), Tap({10, 450}); }

    RealModules modules;
    UI::DialogManager& dialogs = *App::AppManager::dialogManager;
};
