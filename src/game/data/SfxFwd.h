#pragma once

// For headers that only hold a sound. A new name in Sfx.h then rebuilds only who chooses sounds. No sound is SfxN{-1}.
namespace Game {

enum class Sfx;
enum class SfxN;
const char* EnumText(Sfx);  // the names, for records that hold one

}  // namespace Game
