#pragma once

#include "app/LocalBackend.h"
#include "tests/fixtures/BackendFolder.h"
#include "tests/support/ContentTest.h"
#include "tests/support/GameTest.h"

// The real game for a new player, online with a backend of its own that outlasts the game's restarts.
struct BackendTest : GameTest {
    BackendTest() {
        options.offline = false;
        options.backend = server.Url();
        options.config = fmt::format(R"({{"backendSecretKey": "{}"}})", server.secretKey);
    }
    ~BackendTest() override { Quit(); }

    // Lets the backend offer the game's own content with these changes to its texts, settings or analytics.
    enum class Packages { TextsAndSettings, AllButMedia };  // the second takes seconds, and covers all tables
    void Offer(const std::vector<ContentChange>& changes, Packages packages = Packages::TextsAndSettings);

    BackendFolder backend{data.path / "backend"};
    App::LocalBackend server{backend.path};
};
