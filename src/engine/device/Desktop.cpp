#include "engine/device/Desktop.h"

#include <SDL.h>

#include <algorithm>

#include "engine/core/Frame.h"

namespace {

struct Opened {
    std::vector<std::string> urls;
};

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
    Frame::Current().Room<Opened>().urls.push_back(url);
    if (!IsPresent() || SDL_OpenURL(url.c_str()) == 0) return true;
    LogWarning("No browser opens {}: {}", url, SDL_GetError());
    return false;
}

const std::vector<std::string>& Desktop::OpenedUrls() { return Frame::Current().Room<Opened>().urls; }
