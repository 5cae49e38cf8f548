#include "engine/audio/AudioClip.h"

#include <cstdint>
#include <cstring>

#include "engine/content/Content.h"

template <class Number>
static Number NumberAt(std::string_view file, std::size_t place) {
    Number number = 0;
    if (place + sizeof number <= file.size()) std::memcpy(&number, file.data() + place, sizeof number);
    return number;
}

std::string_view AudioClip::Bytes() const { return Content::Current().Find(assetType, Text()).value_or(""); }

// The first packet tells the samples of a second, the head of the last page how many there are.
float AudioClip::LengthOf(std::string_view file) {
    using namespace std::string_view_literals;
    const std::size_t firstPacket = file.substr(0, 64).find("\1vorbis");
    if (!file.starts_with("OggS") || firstPacket == file.npos) return 0;
    const auto rate = NumberAt<std::uint32_t>(file, firstPacket + 12);
    const auto samples = NumberAt<std::int64_t>(file, file.rfind("OggS\0"sv) + 6);
    return rate > 0 && samples > 0 ? static_cast<float>(samples) / static_cast<float>(rate) : 0;
}
