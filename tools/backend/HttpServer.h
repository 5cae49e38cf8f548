#pragma once

#include <httplib.h>

namespace Backend {

// The library reads the first lines of a request without a limit, before it asks anybody. This server refuses a request
// whose lines take too much room. It serves one request a connection.
class HttpServer : public httplib::Server {
    bool process_and_close_socket(socket_t socket) override;
};

}  // namespace Backend
