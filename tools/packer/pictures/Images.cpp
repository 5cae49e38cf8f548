// Large pictures that stay out of the atlas: content/images/NAME.png, as they are, for SpriteStorage.

#include "app/assets/AssetType.h"
#include "tools/packer/Packer.h"

namespace Pack {
namespace {

void PackImages(Packer& packer) {
    for (const std::string& file : packer.List("images", ".png")) {
        std::string bytes = packer.Read(file);
        if (!bytes.starts_with("\x89PNG")) packer.Refuse({file}, "this is no PNG file");
        packer.Write(App::AssetType::Image, NameOf(file), std::move(bytes));
    }
}

const Step step("images", 10, PackImages);

}  // namespace
}  // namespace Pack
