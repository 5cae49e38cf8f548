#pragma once

#include <memory>

#include "framework/modules/BaseAppModule.h"
#include "framework/server/BackendConnection.h"
#include "framework/server/ConnectionChecker.h"

namespace Orvalib {

// The game's one door to its backend, known as BaseAppManager::connection. It registers the player once, knows whether
// the game is online, and lets each request out when it may go.
class BackendServer : public BaseComponent {
public:
    void Prepare(const ConnectionConfig& connectionConfig);
    // Restores who the player is, and ends when the game is either offline or registered.
    Routine Init();

    // Ends when the request has its answer or its failure. Once it is known that the game is offline, it fails at once;
    // online, one that needs the token waits for it as long as it takes.
    Routine SendRoutine(BaseServerRequest* request);
    // For what must not be missed. Without a connection it waits for one, and a request that gets no answer at all goes
    // out again as soon as the backend answers anything else.
    Routine Deliver(BaseServerRequest* request);
    // Returns at once; the request's events report the result.
    void Send(std::shared_ptr<BaseServerRequest> request);

    // For the id by which the backend of this run knows the player. The game may have got its own from another one.
    void ConfirmUserId(const std::string& userId);

    Routine ForceCheckConnection() { return connectionChecker->DoStart(); }

    bool IsInitialized() const { return isInitialized; }
    bool IsOnline() const { return connectionChecker && connectionChecker->Connected(); }
    bool IsRegistered() const { return connection && connection->HasToken(); }
    std::string_view GetConnectionType() const;  // "offline", "mobile" or "wifi"

    // While the player has not agreed to them, reports fail as they do offline. Who sends them keeps them for later.
    bool reportsAllowed = true;

    Event<bool> ConnectionStatus;
    Event<const std::string&> AuthEvent;  // with the user id, when it is restored, obtained or changed

    // On the same object; Prepare adds them where they are missing.
    Ref<BackendConnection> connection;
    Ref<ConnectionChecker> connectionChecker;

private:
    void OnConnected();
    Routine RegisterUser();
    void SetUserId(const std::string& userId);
    Routine SendOwned(std::shared_ptr<BaseServerRequest> request);

    bool isInitialized = false;
    RoutineRef registering;
};

// Starts the server of its object. Modules that need the backend depend on it.
class BackendServerStarter : public BaseAppModule {
public:
    void Prepare() override;
    Routine Init() override;

    Ref<BackendServer> backendServer;
};

}  // namespace Orvalib
