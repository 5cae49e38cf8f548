#pragma once

// What one present or one letter may give. The backend refuses more, and the game does not hand it out.
namespace App::GiftLimits {

inline constexpr int mostMoney = 1'000'000;
inline constexpr int mostThings = 1'000;
inline constexpr int mostPresents = 100;  // in the list of a letter

}  // namespace App::GiftLimits
