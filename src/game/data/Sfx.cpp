/*
 * Turns the list of sound names into a single string while compiling.
 */
#include "game/data/Sfx.h"

#define TEXT(...) #__VA_ARGS__
// The extra step expands the argument first; TEXT(SFX_NAMES) alone would give the text
// "SFX_NAMES".
#define TEXT_OF(...) TEXT(__VA_ARGS__)

namespace Game {

// The parameter picks the overload by its type; its value is not read, and the whole list comes
// back.
const char* EnumText(Sfx) { return TEXT_OF(SFX_NAMES); }

}  // namespace Game
