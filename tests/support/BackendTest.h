#pragma once

#include "app/LocalBackend.h"
#include "tests/fixtures/BackendFolder.h"
#include "tests/support/GameTest.h"

// The real game for a new player, online with a backend of its own that outlasts the game's restarts.
struct BackendTest : GameTest {
    BackendTest() {
        options.offline = false;
        options.backend = server.Url();
        options.config = fmt::format(R"({{"backendSecretKey": "{}"}})", server.secretKey);
    }
    ~BackendTest() override { Quit(); }

    BackendFolder backend{data.path / "backend"};
    App::LocalBackend server{backend.path};
};
