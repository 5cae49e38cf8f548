#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The forms that bytes take in saves and on the wire. Any thread may use them; what cannot be read throws DataError.

namespace GZip {

inline constexpr std::string_view ContentEncoding = "gzip";

std::string Zip(std::string_view bytes);
// A few kilobytes can unpack to gigabytes, so there is always a limit.
std::string Unzip(std::string_view stream, std::size_t mostBytes = 256 << 20);

}  // namespace GZip

// The standard alphabet, padded, without line breaks.
namespace Base64 {

std::string Encode(std::string_view bytes);
std::string Decode(std::string_view text);

}  // namespace Base64

std::string Sha1(std::string_view bytes);  // 20 bytes; it proves nothing, and only names what Git keeps
// Both give 32 bytes.
std::string Sha256(std::string_view bytes);
std::string HmacSha256(std::string_view key, std::string_view bytes);

// Bytes that nobody can guess, whatever the game's seed.
std::string SecretBytes(std::size_t count);

std::string ToHex(std::string_view bytes);
