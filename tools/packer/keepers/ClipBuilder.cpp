#include <stdexcept>

#include "engine/render/Blocks.h"
#include "engine/render/keepers/KeeperClip.h"
#include "tools/packer/keepers/Rig.h"

namespace Pack {
namespace {

using Key = KeeperClip::Key;
using Track = KeeperClip::Track;

// In the order of their enumerations.
constexpr std::string_view arrivals[] = {"", "in", "out", "back"};
constexpr std::string_view moves[] = {"side", "lift", "fore", "nod", "turn", "tilt", "stretch", "size"};

template <class Enum>
Enum Find(std::span<const std::string_view> words, std::string_view word) {
    const auto found = std::ranges::find(words, word);
    if (found == words.end()) throw std::runtime_error("unknown word " + std::string(word));
    return static_cast<Enum>(found - words.begin());
}

// Flat at every turning point, so that nothing swings past its key. A loop of that length goes on smoothly from its end
// to its beginning; 0 is no loop.
void SetSlopes(std::span<Key> keys, float loop) {
    const int last = static_cast<int>(keys.size()) - 1;
    for (int i = 0; i <= last && last > 0; ++i) {
        if (loop == 0 && (i == 0 || i == last)) continue;
        const Key &before = keys[i ? i - 1 : last - 1], &after = keys[i < last ? i + 1 : 1];
        const float in = (keys[i].value - before.value) / (keys[i].time - before.time + (i ? 0 : loop));
        const float out = (after.value - keys[i].value) / (after.time - keys[i].time + (i < last ? 0 : loop));
        if (in * out > 0) keys[i].slope = 2 * in * out / (in + out);
    }
}

// Spells out what the file says in short: pairs of bones, words for several bones, and what hangs loose.
class ClipBuilder {
public:
    ClipBuilder(const YAML::Node& file, const Rig& rig) : words(file["words"]), loose(file["loose"]), rig(rig) {}

    std::string Build(const YAML::Node& clip) {
        const KeeperClip::Timing timing{clip["length"].as<float>(), clip["loops"].as<bool>(false)};
        if (timing.length <= 0) throw std::runtime_error("a clip needs a length above 0");
        for (const auto& row : clip) {
            if (!row.second.IsMap()) continue;
            const auto name = row.first.as<std::string>();
            Track track = ReadKeys(row.second, timing.loops ? timing.length : 0);
            if (name == "viewer" || name == "aside") track.kind = Track::Kind::Facing;
            if (words[name]) AddAll(words[name], track);
            else Add(name, track);
            track.kind = Track::Kind::Loose;
            if (loose[name]) AddAll(loose[name], track);
        }
        std::string asset;
        AppendBlock(asset, std::array{timing});
        AppendBlock(asset, keys);
        AppendBlock(asset, tracks);
        return asset;
    }

private:
    Track ReadKeys(const YAML::Node& node, float loop) {
        const Track track{static_cast<int>(keys.size()), static_cast<int>(node.size())};
        for (const auto& key : node) {
            const auto text = key.second.as<std::string>();
            const std::size_t space = text.find(' ');
            keys.push_back({key.first.as<float>(), std::stof(text), 0,
                            Find<KeeperClip::Arrival>(arrivals, space == text.npos ? "" : text.substr(space + 1))});
        }
        const auto own = std::span(keys).subspan(track.firstKey);
        if (own.empty() || std::ranges::adjacent_find(own, std::greater_equal(), &Key::time) != own.end())
            throw std::runtime_error("a move needs keys, with rising times");
        SetSlopes(own, loop);
        return track;
    }

    // Each bone takes a share of the keys' values, or a share and some seconds later.
    void AddAll(const YAML::Node& shares, Track track) {
        for (const auto& share : shares) {
            const bool late = share.second.IsSequence();
            track.factor = (late ? share.second[0] : share.second).as<float>();
            track.delay = late ? share.second[1].as<float>() : 0;
            Add(share.first.as<std::string>(), track);
        }
    }

    void Add(const std::string& name, Track track) {
        const auto dot = name.find('.');
        track.move = Find<BoneMove>(moves, name.substr(dot + 1));
        const bool sideways =
            track.move == BoneMove::Side || track.move == BoneMove::Turn || track.move == BoneMove::Tilt;
        for (const int bone : rig.Find(name.substr(0, dot))) {
            tracks.push_back(track);
            tracks.back().bone = bone;
            if (sideways && rig.bones[bone].mirrored) tracks.back().factor *= -1;
        }
    }

    const YAML::Node words, loose;
    const Rig& rig;
    std::vector<Key> keys;
    std::vector<Track> tracks;
};

}  // namespace

std::string BuildClip(const YAML::Node& file, const Rig& rig, const YAML::Node& clip) {
    return ClipBuilder(file, rig).Build(clip);
}

}  // namespace Pack
