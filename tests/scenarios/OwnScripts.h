#pragma once

#include <list>

#include "app/AppManager.h"
#include "scenarios/GameScenarioConfig.h"
#include "scenarios/GameScenarioController.h"
#include "tests/support/GameTest.h"

// The real game with the test's own scripts in place of the shipped ones.
struct OwnScriptsTest : GameTest {
    OwnScriptsTest() { options.config = R"({"tutorial": true})"; }
    ~OwnScriptsTest() override { Quit(); }

    // Both begin with a power cut if the game runs. The first stops before the first stage.
    void Restart() {
        using App::AppManager;
        if (driver) {
            Play("frames 3");
            Kill();
        }
        Start();
        for (Orvalib::BaseAppModule*& module : AppManager::modules) {
            if (!dynamic_cast<App::ITutorialsProvider*>(module)) continue;
            Provider& provider = AppManager::AddModule<Provider>(AppManager::instance->Object());
            provider.replaced = module->AnalyticsName();
            for (App::GameScenarioConfig& script : scripts) provider.list.push_back(&script);
            module = &provider;
        }
    }
    void Launch() {
        Restart();
        Play("start; frames 5");
    }

    static Game::GameManager& World() { return *Game::GameManager::current; }
    static Game::GameScenarioController& Scenarios() { return *World().gameScenarioController; }

    std::list<App::GameScenarioConfig> scripts;

private:
    struct Provider : Orvalib::BaseAppModule, App::ITutorialsProvider {
        Provider() { isInitialized = true; }
        std::vector<App::GameScenarioConfig*> GetTutorialsList() override { return list; }
        // The loading screen adds up the progress of the modules by their names.
        std::string AnalyticsName() const override { return replaced; }

        std::string replaced;
        std::vector<App::GameScenarioConfig*> list;
    };
};
