#include "tools/backend/HttpServer.h"

namespace Backend {
namespace {

constexpr std::size_t mostHeadBytes = 64 << 10;

class Connection : public httplib::Stream {
public:
    Connection(socket_t number, timeval patience) : number(number) {
        for (const int option : {SO_RCVTIMEO, SO_SNDTIMEO})
            setsockopt(number, SOL_SOCKET, option, &patience, sizeof patience);
    }
    ~Connection() override {
        shutdown(number, SHUT_RDWR);
        close(number);
    }

    // Reads up to the empty line before the body. False if the connection ends or the lines are too long.
    bool ReadHead() {
        char bytes[4096];
        while (begun.find("\r\n\r\n") == begun.npos) {
            const ssize_t count = recv(number, bytes, sizeof bytes, 0);
            if (count <= 0 || begun.size() + count > mostHeadBytes) return false;
            begun.append(bytes, count);
        }
        return true;
    }

    ssize_t read(char* to, std::size_t size) override {
        if (taken == begun.size()) return recv(number, to, size, 0);
        const std::size_t count = begun.copy(to, size, taken);
        taken += count;
        return static_cast<ssize_t>(count);
    }
    ssize_t write(const char* from, std::size_t size) override { return send(number, from, size, MSG_NOSIGNAL); }
    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return number; }

private:
    const socket_t number;
    std::string begun;  // the head, and what has come with it
    std::size_t taken = 0;
};

}  // namespace

bool HttpServer::process_and_close_socket(socket_t socket) {
    Connection connection(socket, {read_timeout_sec_, read_timeout_usec_});
    bool closed = false;
    return connection.ReadHead() && process_request(connection, true, closed, nullptr);
}

}  // namespace Backend
