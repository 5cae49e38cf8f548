#pragma once

#include "engine/data/Types.h"

namespace Orvalib {

// The languages of the game. Tables know them by these names, saves by their numbers.
ENUM(Locale, none, en, ru, it, de, es, mx, fr, pt, tr)

inline std::string NameOf(Locale locale) { return WriteText(typeOf<Locale>, &locale); }

}  // namespace Orvalib
