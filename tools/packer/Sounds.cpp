#include "engine/audio/AudioClip.h"
#include "tools/packer/Packer.h"

namespace Pack {
namespace {

void PackSounds(Packer& packer) {
    for (const std::string& path : packer.List("sounds", ".ogg")) {
        std::string bytes = packer.Read(path);
        if (AudioClip::LengthOf(bytes) == 0) packer.Refuse({path}, "this is no Ogg Vorbis sound");
        packer.Provide(NameKind::sound, NameOf(path));
        packer.Write(AudioClip::assetType, NameOf(path), std::move(bytes));
    }
}

const Step step("sounds", 20, PackSounds);

}  // namespace
}  // namespace Pack
