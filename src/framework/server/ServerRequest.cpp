#include "framework/server/ServerRequest.h"

namespace Orvalib {

void BaseServerRequest::ParseResponse(const std::string& json, const std::optional<std::string>& shown) {
    answered = true;
    try {
        success = TakeResponse(json);
    } catch (const std::exception& failure) {
        error = "Unable to parse server response: ";
        if (shown) error += fmt::format("{}, exception:{}", *shown, failure.what());  // which quotes the answer too
        LogWarning("{}", error);
        return ErrorEvent.Raise(unreadable, error);
    }
    if (success) return RaiseResponse();
    error = "Invalid response: " + shown.value_or("");
    ErrorEvent.Raise(invalid, error);
}

}  // namespace Orvalib
