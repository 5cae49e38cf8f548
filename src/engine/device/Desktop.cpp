#include "engine/device/Desktop.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

#include "engine/core/Frame.h"
#include "engine/core/Routine.h"

namespace {

struct Browser : RoutineHolder {
    std::vector<std::string> opened;
    Event<const std::string&> missing;
};

Browser& TheBrowser() { return Frame::Current().Room<Browser>(); }

// SDL_OpenURL does not notice when there is no browser. With one, the opener may run for as long as that.
Routine OpenInBrowser(std::string url) {
    char opener[] = "xdg-open";
    char* const words[] = {opener, url.data(), nullptr};
    pid_t process = 0;
    int status = posix_spawnp(&process, opener, nullptr, nullptr, words, environ);
    if (status == 0)
        while (waitpid(process, &status, WNOHANG) == 0) co_await NextFrame();
    if (status == 0) co_return;
    LogWarning("No browser opens {}", url);
    TheBrowser().missing.Raise(url);
}

bool IsAllowed(std::string_view url) {
    constexpr std::string_view schemes[] = {"https://", "http://", "market://", "itms-apps://"};
    return std::ranges::any_of(schemes, [&](std::string_view scheme) { return url.starts_with(scheme); }) &&
           std::ranges::none_of(url, [](unsigned char letter) { return letter <= ' ' || letter == 0x7F; });
}

}  // namespace

bool Desktop::IsPresent() {
    return SDL_WasInit(SDL_INIT_VIDEO) && std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
}

bool Desktop::OpenUrl(const std::string& url) {
    if (!IsAllowed(url)) {
        LogError("This is no address of a web page: {}", url);
        return false;
    }
    TheBrowser().opened.push_back(url);
    if (IsPresent()) TheBrowser().StartRoutine(OpenInBrowser(url));
    return true;
}

Event<const std::string&>& Desktop::NoBrowserEvent() { return TheBrowser().missing; }

const std::vector<std::string>& Desktop::OpenedUrls() { return TheBrowser().opened; }
