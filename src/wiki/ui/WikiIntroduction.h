#pragma once

#include "engine/core/Routine.h"

namespace App {

// Shows the one line that explains the album, and ends when the player has closed it.
Routine TellWikiIntroduction();

}  // namespace App
