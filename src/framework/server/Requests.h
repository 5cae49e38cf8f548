#pragma once

#include "engine/device/Device.h"
#include "framework/assets/BundleInfo.h"
#include "framework/server/ServerRequest.h"

namespace Orvalib {

struct RegisterUserData : BaseRequestData {
    static RegisterUserData OfThisDevice();

    SystemLanguage locale = SystemLanguage::Unknown;
    std::string os;
    OperatingSystemFamily osFamily = OperatingSystemFamily::Other;
    std::string clientVersion;
    std::string platform;
    int utcOffset = 0;  // minutes east of UTC, without daylight saving

    FIELDS(RegisterUserData, locale, os, osFamily, Named("client_version", clientVersion), platform, utcOffset,
           Inherited<BaseRequestData>(*this))
};

struct RegisterUserResponse {
    static constexpr std::size_t longest = 4000;  // bytes of each: both are kept, and go out with every report

    std::string userId;
    std::string token;
    FIELDS(RegisterUserResponse, userId, token)
};

// Makes a new player known to the backend.
class RegisterRequest : public ServerRequest<RegisterUserResponse, RegisterUserData> {
public:
    RegisterRequest() : ServerRequest(RequestKind::registerUser, RegisterUserData::OfThisDevice()) {}

private:
    bool ValidateResponse(const RegisterUserResponse& answer) const override;
};

// Asks which content the backend has.
class BundlesVersionRequest : public ServerRequest<BundlesPackDescription> {
public:
    BundlesVersionRequest() : ServerRequest(RequestKind::loadBundles) {}

private:
    bool ValidateResponse(const BundlesPackDescription& answer) const override;
};

// What the backend says when it refuses.
struct ErrorResponse {
    std::string ToString() const;

    std::string error;
    std::string message;
    std::string stack;

    FIELDS(ErrorResponse, error, message, stack)
};

}  // namespace Orvalib
