#pragma once

inline constexpr const char* applicationName = "Isle of Dew";
inline constexpr const char* applicationVersion = "0.1.0";
