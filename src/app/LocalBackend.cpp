#include "app/LocalBackend.h"

#include <fmt/format.h>
#include <netinet/in.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <utility>
#include <vector>

#include "engine/device/Encoding.h"
#include "engine/device/Files.h"

namespace App {
namespace {

void Check(int result, const char* what) {
    if (result != 0) throw std::system_error(result < 0 ? errno : result, std::generic_category(), what);
}

// Bound but never listening: no other program gets the port by chance, and the backend may ask for it.
int ReservePort(int socket) {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    const int yes = 1;
    Check(bind(socket, reinterpret_cast<sockaddr*>(&address), size), "There is no port for the local backend");
    getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    return ntohs(address.sin_port);
}

// Others can read a program's arguments, so the secrets go into its environment.
int Spawn(std::vector<std::string> words, std::vector<std::string> secrets, int inputAndOutput) {
    std::vector<char*> arguments, environment;
    for (std::string& secret : secrets) environment.push_back(secret.data());
    for (std::string& word : words) arguments.push_back(word.data());
    for (char** setting = environ; *setting; ++setting)
        if (const std::string_view text = *setting;
            !text.starts_with(LocalBackend::keyVariable) && !text.starts_with(LocalBackend::levelsTokenVariable))
            environment.push_back(*setting);
    arguments.push_back(nullptr);
    environment.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO})
        posix_spawn_file_actions_adddup2(&actions, inputAndOutput, stream);
    pid_t process = 0;
    const int result = posix_spawn(&process, arguments[0], &actions, nullptr, arguments.data(), environment.data());
    posix_spawn_file_actions_destroy(&actions);
    Check(result, fmt::format("The local backend cannot be started from {}", words[0]).c_str());
    return process;
}

bool AwaitLine(int descriptor) {
    for (char letter = 0; letter != '\n';) {
        const ssize_t count = read(descriptor, &letter, 1);
        if (count == 0 || (count < 0 && errno != EINTR)) return false;
    }
    return true;
}

}  // namespace

LocalBackend::LocalBackend(std::filesystem::path path)
    : folder(std::move(path)),
      secretKey(ToHex(SecretBytes(16))),
      levelsToken(ToHex(SecretBytes(16))),
      reservation(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)),
      port(ReservePort(reservation.number)) {
    Start();
}

void LocalBackend::Start() {
    if (process) return;
    int ends[2];
    Check(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), "There is no line to the local backend");
    line.Close();
    line.number = ends[0];
    Descriptor otherEnd(ends[1]);
    process =
        Spawn({ProgramFolder() / "backend", absolute(folder), std::to_string(port), "--end-with-input"},
              {fmt::format("{}={}", keyVariable, secretKey), fmt::format("{}={}", levelsTokenVariable, levelsToken)},
              otherEnd.number);
    otherEnd.Close();
    if (AwaitLine(line.number)) return;  // it tells its address once it listens
    Stop();
    throw std::runtime_error("The local backend has ended at its start");
}

void LocalBackend::Stop() {
    if (!process) return;
    line.Close();
    while (waitpid(process, nullptr, 0) < 0 && errno == EINTR) {
    }
    process = 0;
}

std::string LocalBackend::Url() const { return fmt::format("http://127.0.0.1:{}", port); }

void LocalBackend::Descriptor::Close() {
    if (number >= 0) close(std::exchange(number, -1));
}

}  // namespace App
