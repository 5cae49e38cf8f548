#pragma once

#include "engine/core/Routine.h"
#include "services/mail/LetterData.h"

namespace App {

// Where letters come from.
class IMailConnection {
public:
    virtual ~IMailConnection() = default;
    // None when the request failed or its answer cannot be read.
    virtual RoutineOf<std::optional<MailResponse>> RequestMail(std::optional<IsoDateTime> lastCheckTime) = 0;
};

class MailConnectionBackend final : public IMailConnection {
public:
    RoutineOf<std::optional<MailResponse>> RequestMail(std::optional<IsoDateTime> lastCheckTime) override;
};

// Stands in for the backend in tests. It answers after a second, with the letters that it was given, once.
class MailConnectionEmulator final : public IMailConnection {
public:
    void SetNextResponse(std::vector<LetterData> records) { next = std::move(records); }
    void SetNextResponseEmpty() { next.clear(); }
    RoutineOf<std::optional<MailResponse>> RequestMail(std::optional<IsoDateTime> lastCheckTime) override;

private:
    std::vector<LetterData> next;
};

}  // namespace App
