#pragma once

#include <string>

#include "engine/data/Types.h"

namespace Orvalib {

ENUM(RequestKind, registerUser, loadBundles, analytics = 3, loading, error, fps, summary, takePresent, gdprAccept, time,
     mail)
ENUM(BackendHost, main, analytics, systemLog)

// Where each kind of request goes. A kind without an entry cannot be sent.
struct BackendProtocol {
    using Request = RequestKind;
    using Host = BackendHost;

    struct RequestConfig {
        std::string path;  // follows the host's address as it is; that of the system log ends in a slash
        Host host = Host::main;
        FIELDS(RequestConfig, path, host)
    };

    BackendProtocol() {
        requests[Request::registerUser] = {"/register"};
        requests[Request::loadBundles] = {"/loadBundles"};
        requests[Request::analytics] = {"/analytics", Host::analytics};
        requests[Request::loading] = {"loading", Host::systemLog};
        requests[Request::error] = {"error", Host::systemLog};
        requests[Request::fps] = {"fps", Host::systemLog};
        requests[Request::summary] = {"/summary"};
        requests[Request::takePresent] = {"/takePresent"};
        requests[Request::gdprAccept] = {"/gdprAccept"};
        requests[Request::time] = {"/time"};
        requests[Request::mail] = {"/mail"};
    }

    OrderedMap<Request, RequestConfig> requests;

    FIELDS(BackendProtocol, Named("Requests", AsPairs(requests)))
};

}  // namespace Orvalib
