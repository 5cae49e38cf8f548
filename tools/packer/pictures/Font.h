#pragma once

#include "tools/packer/Packer.h"

namespace Pack {

// Refuses each character of the text that the packed font cannot show.
void RequireGlyphs(Packer& packer, std::string_view text, const Place& place);

}  // namespace Pack
