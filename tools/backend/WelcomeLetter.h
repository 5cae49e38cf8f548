#pragma once

#include "services/mail/LetterData.h"

namespace Backend {

inline constexpr const char* welcomeLetterId = "welcome";

// What every player finds in the mailbox at first.
App::LetterData WelcomeLetter(IsoDateTime now);

}  // namespace Backend
