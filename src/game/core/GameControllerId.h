#pragma once

namespace Game {

// The controllers that stages and scenarios may switch off, as flags. Saved scenarios hold these numbers.
enum class GameControllerId {
    None = 0,
    Any = -1,
    Drag = 1,
    Pick = 2,
    FlyByGenerator = 4,
    FreeBehaviour = 8,
    Merge = 16,
    Harvest = 32,
    Stamina = 64,
    EntitySell = 128,
    Engineering = 256,
    Letters = 512,
    Grow = 1024,
    NewShopItems = 2048,
    Goals = 4096,
};

constexpr GameControllerId operator|(GameControllerId a, GameControllerId b) {
    return GameControllerId(static_cast<int>(a) | static_cast<int>(b));
}
constexpr GameControllerId operator&(GameControllerId a, GameControllerId b) {
    return GameControllerId(static_cast<int>(a) & static_cast<int>(b));
}
constexpr GameControllerId operator~(GameControllerId id) { return GameControllerId(~static_cast<int>(id)); }

}  // namespace Game
