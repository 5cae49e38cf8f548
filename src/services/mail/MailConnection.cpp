#include "services/mail/MailConnection.h"

#include "app/AppManager.h"
#include "framework/server/BackendServer.h"

using namespace Orvalib;

namespace App {
namespace {

class MailRequest final : public ServerRequest<MailResponse, MailRequestData> {
public:
    explicit MailRequest(const std::optional<IsoDateTime>& lastCheckTime) : ServerRequest(RequestKind::mail) {
        if (lastCheckTime) data.lastCheckTime = lastCheckTime->ToFullText();
    }

private:
    // One unknown type makes the whole answer unreadable, so that a later version of the game is sent it again.
    bool ValidateResponse(const MailResponse& answer) const override {
        for (const LetterData& letter : answer.mails) letter.CheckTypes();
        return true;
    }
};

}  // namespace

RoutineOf<std::optional<MailResponse>> MailConnectionBackend::RequestMail(std::optional<IsoDateTime> lastCheckTime) {
    MailRequest request(lastCheckTime);
    co_await AppManager::connection->Deliver(&request);
    if (!request.Success()) co_return std::nullopt;
    co_return std::move(request.response);
}

RoutineOf<std::optional<MailResponse>> MailConnectionEmulator::RequestMail(std::optional<IsoDateTime>) {
    co_await Seconds(1);
    co_return MailResponse{IsoDateTime::FromUnixMilliseconds(TimeTools::Now().value), std::exchange(next, {})};
}

}  // namespace App
