#pragma once

#include "engine/data/Types.h"

namespace Game {

// The occasions on which a keeper says something.
ENUM(DragonTalkTrigger, common, helloWorld, jobStart, tired, wakeUp, tutorialHardcode, happy, compliment,
     KO_not_available, KO_cant_be_fixed, onTap)

}  // namespace Game
