#include "framework/server/Requests.h"

#include <algorithm>

#include "engine/core/Version.h"
#include "engine/data/Text.h"
#include "framework/utils/Constants.h"

namespace Orvalib {

RegisterUserData RegisterUserData::OfThisDevice() {
    using namespace Constants::Platform;
    const Device& device = Device::Current();
    return {{},
            device.systemLanguage,
            device.operatingSystem,
            device.operatingSystemFamily,
            applicationVersion,
            std::string(GetPlatformString() == IOS ? IOS : Android),
            device.standardUtcOffset / 60};
}

// The token becomes a header of every request, where a line break would begin another.
bool RegisterRequest::ValidateResponse(const RegisterUserResponse& answer) const {
    const auto isControl = [](unsigned char letter) { return letter < ' '; };
    return !Trim(answer.token).empty() && std::ranges::none_of(answer.token, isControl) &&
           std::max(answer.token.size(), answer.userId.size()) <= answer.longest;
}

bool BundlesVersionRequest::ValidateResponse(const BundlesPackDescription& answer) const {
    return !answer.bundles.empty() && !Trim(answer.commit).empty();
}

std::string ErrorResponse::ToString() const {
    return fmt::format("Error: {}\nMessage: {}{}{}", error, message, stack.empty() ? "" : "\nStack: ", stack);
}

}  // namespace Orvalib
