#include "game/views/sound/SoundFactory.h"

#include "framework/utils/EnumTools.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

// "sfx_dew_12" is "sfx_dew".
std::string WithoutNumbers(std::string name) {
    for (std::size_t at = name.find('_'); at != name.npos; at = name.find('_', at)) {
        const std::size_t end = std::min(name.find_first_not_of("0123456789", at + 1), name.size());
        if (end > at + 1) name.erase(at, end - at);
        else ++at;
    }
    return name;
}

template <class Enum, class Value>
const Value& Known(const OrderedMap<Enum, Value>& map, Enum sound) {
    if (const Value* found = map.Find(sound)) return *found;
    throw DataError("There is no clip for " + EnumTools::NameOf(sound));
}

}  // namespace

void SoundFactory::AddAsset(const AssetLink& link) {
    const AudioClip clip(link.assetName);
    const std::string_view name = link.assetName;
    if (const auto single = EnumTools::Named<Sfx>(name)) sfx[*single].list.push_back(clip);
    else if (const auto varied = EnumTools::Named<SfxN>(WithoutNumbers(link.assetName)))
        sfxN[*varied].list.push_back(clip);
    else if (const auto again = EnumTools::Named<Sfx>(name.substr(0, name.rfind('_'))))
        sfx[*again].list.push_back(clip);
}

const SoundList& SoundFactory::GetTakes(Sfx name) const { return Known(sfx, name); }
const SoundList& SoundFactory::GetClip(SfxN name) const { return Known(sfxN, name); }

}  // namespace App
