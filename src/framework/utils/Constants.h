#pragma once

#include <string_view>

namespace Orvalib::Constants {

// Under these the preferences store keeps who the player is to the backend.
inline constexpr std::string_view Token = "Token";
inline constexpr std::string_view UserId = "UserId";

// The platform's name in the backend's logs.
namespace Platform {

inline constexpr std::string_view NONE = "none";
inline constexpr std::string_view IOS = "ios";
inline constexpr std::string_view Android = "android";

constexpr std::string_view GetPlatformString() {
#if defined(__ANDROID__)
    return Android;
#elif defined(__ENVIRONMENT_IPHONE_OS_VERSION_MIN_REQUIRED__)
    return IOS;
#else
    return NONE;
#endif
}

}  // namespace Platform
}  // namespace Orvalib::Constants
