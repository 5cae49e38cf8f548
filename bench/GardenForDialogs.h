#pragma once

#include "app/AppManager.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/TempFolder.h"
#include "ui/dialogs/DialogManager.h"

// The whole game, offline and with a silent log, for benchmarks that open and close dialogs in its garden.
struct GardenForDialogs {
    explicit GardenForDialogs(std::string_view script) { driver.Run(script); }
    ~GardenForDialogs() { SetLogSink(sink); }

    void Step(double seconds = 1.0 / 60) { driver.program.frame.Step(seconds); }
    void CloseAll() {
        do {
            App::AppManager::dialogManager->HideAll();
            Step(0.3);
            Step(0.3);
        } while (App::AppManager::dialogManager->HasDialog());
    }

    const LogSink sink = SetLogSink([](LogType, std::string_view) {});
    const TempFolder data;
    Driver driver{{.data = data.path, .offline = true}, [](const std::string&) {}};
};
