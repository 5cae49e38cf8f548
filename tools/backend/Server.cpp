#include "tools/backend/Server.h"

#include <fmt/format.h>
#include <openssl/crypto.h>

#include "app/LocalBackend.h"
#include "engine/core/Log.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
#include "engine/device/Http.h"
#include "framework/server/Requests.h"

using namespace std::chrono;

namespace Backend {
namespace {

constexpr const char* loopback = "127.0.0.1";
constexpr const char* json = "application/json";

// A client that sends half a request and waits holds up nobody else. What the threads log is printed by the main one,
// which calls this at each request and between them.
class ThreadForEachConnection : public httplib::TaskQueue {
public:
    void enqueue(std::function<void()> task) override {
        std::thread(std::move(task)).detach();
        DeliverLogOfWorkers();
    }
    void on_idle() override { DeliverLogOfWorkers(); }
    void shutdown() override {}
};

std::string Refusal(std::string error, std::string message) {
    return WriteJson(Orvalib::ErrorResponse{std::move(error), std::move(message)});
}

bool IsSigned(const httplib::Request& request, std::string_view key) {
    const std::string given = request.get_header_value("Sign"), right = Base64::Encode(HmacSha256(key, request.body));
    return given.size() == right.size() && CRYPTO_memcmp(given.data(), right.data(), right.size()) == 0;
}

std::string TokenOf(const httplib::Request& request) {
    constexpr std::string_view scheme = "Bearer ";
    const std::string authorization = request.get_header_value("Authorization");
    return authorization.starts_with(scheme) ? authorization.substr(scheme.size()) : "";
}

std::string SwellingStream(int megabytes) {
    const std::string member = GZip::Zip(std::string(1 << 20, ' '));
    std::string stream;
    for (; megabytes > 0; --megabytes) stream += member;
    return stream;
}

void Send(httplib::Response& response, const std::string& body, const char* type, const Behaviour& behaviour) {
    if (behaviour.megabytes > 0) {
        response.set_header("Content-Encoding", "gzip");
        return response.set_content(SwellingStream(behaviour.megabytes), "application/octet-stream");
    }
    const duration<double> delay(behaviour.delay);
    if (body.empty() || (behaviour.sentAtOnce <= 0 && !behaviour.cutOff)) {
        std::this_thread::sleep_for(delay);
        return response.set_content(body, type);
    }
    response.set_content_provider(body.size(), type, [=](std::size_t at, std::size_t count, httplib::DataSink& sink) {
        const std::size_t first = std::clamp(behaviour.sentAtOnce, 0.f, 1.f) * static_cast<float>(count);
        sink.write(body.data() + at, first);
        std::this_thread::sleep_for(delay);
        return !behaviour.cutOff && sink.write(body.data() + at + first, count - first);
    });
}

}  // namespace

Server::Server(std::filesystem::path folder, int port, std::string key, std::string levelsToken, bool isForOneGame)
    : hosting(folder / App::LocalBackend::levelsFolder, ProgramFolder() / "bundles" / "worlds", std::move(levelsToken)),
      store(std::move(folder)),
      secretKey(std::move(key)),
      isForOneGame(isForOneGame) {
    const Orvalib::BackendProtocol protocol;
    http.Get("/", [this](const auto& request, auto& response) { Handle(nullptr, request, response); });
    http.Get("/bundles/(.+)", [this](const auto& request, auto& response) { SendBundle(request, response); });
    const auto levels = [this](const auto& request, auto& response) { ServeLevels(request, response); };
    http.Get(Hosting::pathPattern, levels);
    AcceptPosts(Hosting::pathPattern, levels);
    for (const KindRow& row : Kinds()) {
        const std::string& path = protocol.requests.Find(row.kind)->path;
        AcceptPosts(path.starts_with('/') ? path : '/' + path,
                    [this, &row](const auto& request, auto& response) { Handle(&row, request, response); });
    }
    RefuseOtherBodies();

    http.set_payload_max_length(mostBodyBytes);
    http.new_task_queue = [] { return new ThreadForEachConnection; };
    http.set_idle_interval(milliseconds(100));
    http.set_exception_handler([](const auto&, httplib::Response& response, const std::exception_ptr& failure) {
        Guard([&] { std::rethrow_exception(failure); });
        response.status = 500;
    });
    http.set_tcp_nodelay(true);
    http.set_read_timeout(minutes(10));  // a busy machine may stop a player in the middle of a request
    // The library's own choice would let two backends share a port.
    http.set_socket_options([](int socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    const int bound = port == 0 ? http.bind_to_any_port(loopback) : http.bind_to_port(loopback, port) ? port : -1;
    if (bound < 0) throw std::runtime_error(fmt::format("Cannot listen on port {}", port));
    url = fmt::format("http://{}:{}", loopback, bound);
}

// The library's own limit holds neither for chunked bodies nor for what a packed one unpacks to.
void Server::AcceptPosts(const std::string& path, httplib::Server::Handler handle) {
    http.Post(path, [handle = std::move(handle)](const httplib::Request& request, httplib::Response& response,
                                                 const httplib::ContentReader& read) {
        httplib::Request whole = request;
        bool fits = true;
        const bool arrived = read([&](const char* bytes, std::size_t count) {
            fits = whole.body.size() + count <= mostBodyBytes;
            if (fits) whole.body.append(bytes, count);
            return fits;
        });
        if (arrived) handle(whole, response);
        else if (!fits) response.status = 413;
    });
}

// The library reads a body whole, and without a limit, before it finds that nobody wants it.
void Server::RefuseOtherBodies() {
    http.Post(".*",
              [](const auto&, httplib::Response& response, const httplib::ContentReader&) { response.status = 404; });
    http.set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        constexpr std::string_view served[] = {"GET", "HEAD", "POST"};
        const bool isServed = std::ranges::count(served, request.method) > 0;
        if (isServed && request.is_multipart_form_data()) {  // which any web page can send
            response.status = 415;
            return httplib::Server::HandlerResponse::Handled;
        }
        const bool tellsLength = request.has_header("Content-Length") || request.has_header("Transfer-Encoding");
        if (request.method == "POST" && !tellsLength) {  // the library would wait for the end of the connection
            response.status = 411;
            return httplib::Server::HandlerResponse::Handled;
        }
        // It would hold as many copies of a package as the request names ranges. The game asks for one.
        if (isServed && request.ranges.size() <= 1) return httplib::Server::HandlerResponse::Unhandled;
        response.status = isServed ? 416 : 404;
        return httplib::Server::HandlerResponse::Handled;
    });
}

void Server::Exit() {
    oneAtATime.lock();
    std::_Exit(0);
}

// Without a row it is the backend's own page.
void Server::Handle(const KindRow* row, const httplib::Request& request, httplib::Response& response) {
    std::unique_lock lock(oneAtATime);
    const Behaviour behaviour = BehaviourAt(request.path);
    Answer answer{200, R"({"backend":"Isle of Dew"})"};
    if (behaviour.status || behaviour.body)
        answer = {behaviour.status ? behaviour.status : 200, behaviour.body.value_or("")};
    else if (row) answer = AnswerTo(*row, request, behaviour);
    if (row) Record(request, answer.status);
    lock.unlock();

    response.status = answer.status;
    Send(response, answer.body, json, behaviour);
}

// To misbehave, these requests go by the names "branches", "tree", "blobs" and "commits".
void Server::ServeLevels(const httplib::Request& request, httplib::Response& response) {
    std::unique_lock lock(oneAtATime);
    const Behaviour behaviour = BehaviourAt(request.matches[2]);
    response.status = behaviour.status ? behaviour.status : 200;
    const std::string body =
        behaviour.status || behaviour.body ? behaviour.body.value_or("") : hosting.Answer(request, response);
    lock.unlock();
    Send(response, body, json, behaviour);
}

void Server::SendBundle(const httplib::Request& request, httplib::Response& response) const {
    const Behaviour behaviour = BehaviourAt(request.path);
    const auto bytes = behaviour.body ? behaviour.body : store.ReadBundle(request.matches[1].str());
    if (behaviour.status || !bytes) response.status = behaviour.status ? behaviour.status : 404;
    Send(response, bytes.value_or(""), "application/zip", behaviour);  // or the range of them that is asked for
}

Server::Answer Server::AnswerTo(const KindRow& row, const httplib::Request& request, const Behaviour& behaviour) {
    if (!IsSigned(request, secretKey)) {
        if (!std::exchange(hasToldOfKey, true))
            LogWarning("A game is refused: its key is not the one that this backend was started with. See {} in {}",
                       App::LocalBackend::keyVariable, "tools/backend/README.md");
        return {403, Refusal("signature", "The signature is wrong")};
    }
    const std::string token = TokenOf(request);
    if (row.needsToken && token.empty()) return {401, Refusal("token", "There is no token")};
    // A game never registers twice, but this folder may be new to it. The token then begins a player of its own, which
    // gives a stranger no more than registering would.
    std::string userId = store.UserOf(token);
    if (userId.empty() && !token.empty()) userId = store.AddUser(token);
    try {
        return {200, row.answer({row.kind, request.body, userId, url, Now(request, behaviour), store})};
    } catch (const DataError& error) {
        return {400, Refusal("body", error.what())};
    }
}

Behaviour Server::BehaviourAt(const std::string& path) const {
    Behaviour behaviour;
    if (const auto text = store.Read(Behaviour::fileName)) ReadJson(behaviour, *text, Behaviour::fileName);
    return behaviour.path.empty() || behaviour.path == path
               ? behaviour
               : Behaviour{.time = behaviour.time, .clockShift = behaviour.clockShift};
}

std::int64_t Server::Now(const httplib::Request& request, const Behaviour& behaviour) const {
    std::int64_t now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    if (isForOneGame && request.has_header(Http::virtualTimeHeader))
        ReadText(now, request.get_header_value(Http::virtualTimeHeader));
    return behaviour.time ? behaviour.time : now + behaviour.clockShift;
}

void Server::Record(const httplib::Request& request, int status) const {
    Received received{
        .path = request.path, .userId = store.UserOf(TokenOf(request)), .status = status, .body = request.body};
    constexpr std::size_t mostOfRefused = 200;
    if (status == 403) received.body.resize(std::min(received.body.size(), mostOfRefused));
    for (const char* name : {"Sign", "ClientVersion", "Content-Type", "Content-Encoding", "Accept-Encoding"})
        if (request.has_header(name)) received.headers[name] = request.get_header_value(name);
    if (request.has_header("Authorization")) received.headers["Authorization"] = "(hidden)";
    store.AppendLines(Received::fileName, WriteJson(received));
}

}  // namespace Backend
