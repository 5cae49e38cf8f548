/*
 * Builds a small application in a fresh frame and connects it to a local backend, whose folder
 * outlasts each Start. Start has to come before Get and CheckConnection, which go through the
 * server it makes. What that server reports is gathered as lines in `heard`, in the order in which
 * it happens.
 */
#pragma once

#include "app/AppManager.h"
#include "app/LocalBackend.h"
#include "framework/GameConfig.h"
#include "framework/modules/BaseAppManager.h"
#include "framework/server/BackendServer.h"
#include "tests/fixtures/BackendFolder.h"
#include "tests/support/DeviceTest.h"

// An application with a backend of its own, and of all modules only the server's starter and those a test names.
struct ServerTest : DeviceTest {
    ~ServerTest() override {
        // The components go with the frame, so the static pointers to them are cleared, or the
        // next test would find them dangling.
        Quit();
        Orvalib::BaseAppManager::connection = nullptr;
        App::AppManager::connectionStarter = nullptr;
    }

    template <class... Modules>
    void Start() {
        Restart();
        Orvalib::GameConfig::Load();
        Orvalib::GameConfig::buildConfig = {.backendSecretKey = key};
        // Comes after the assignment, which replaces the whole build configuration and would drop
        // the address.
        Orvalib::GameConfig::buildConfig.UseBackend(process.Url());
        SceneObject& root = frame->Root().AddChild("application");
        Orvalib::BaseAppManager::connection = server = &root.Add<Orvalib::BackendServer>();
        subscriptions += server->AuthEvent.Subscribe([this](const std::string& id) { heard.push_back("auth " + id); });
        subscriptions +=
            server->ConnectionStatus.Subscribe([this](bool on) { heard.push_back(on ? "online" : "offline"); });
        App::AppManager::connectionStarter = &root.Add<Orvalib::BackendServerStarter>();
        (root.Add<Modules>(), ...);
        root.Add<Orvalib::BaseAppManager>();
    }

    template <class Module>
    Module& Get() {
        return *server->Object().template Get<Module>();
    }

    // Enough frames for a check, a registration and a request.
    void Settle() { Step(12); }
    void CheckConnection() {
        server->connectionChecker->RunCheckConnection();
        Settle();
    }
    Lines TakeHeard() { return std::exchange(heard, {}); }

    BackendFolder backend{data.path / "backend"};
    App::LocalBackend process{backend.path};
    // Read from `process`, so it has to be declared after it. Start uses this copy: a test that
    // changes it first gives the application another key than the backend has.
    std::string key = process.secretKey;
    Orvalib::BackendServer* server = nullptr;
    Lines heard;
    Subscriptions subscriptions;
};
