// The readers of packed keepers, pictures and the font refuse whatever would lead them out of bounds.

#include "engine/render/Blocks.h"

#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/render/Picture.h"
#include "engine/render/keepers/KeeperClip.h"
#include "engine/render/text/Font.h"
#include "tests/support/FrameTest.h"

namespace {

// Each test damages one field of a shipped asset and expects the whole asset to be refused. A test
// gets its own fixture, so the case numbers in failure messages start from 0 in each.
struct DamagedAssets : FrameTest {
    // Changes the first record in one block of a shipped asset.
    template <class T>
    void ExpectRefused(std::string_view type, std::string_view name, int block, void (*spoil)(T&)) {
        // The damage goes into this copy, so each case starts again from the shipped bytes.
        std::string bytes(Content::Current().Get(type, name));
        BlockReader blocks(bytes);
        // Skipped blocks may hold records of another type; reading them as char is enough to step
        // past them.
        for (; block > 0; --block) blocks.Next<char>();
        // The reader gives const records that lie in the string itself. The string is not const,
        // so writing through the cast is allowed, and the check then sees the change.
        spoil(const_cast<T&>(blocks.Next<T>().front()));
        EXPECT_THROW(AssetCheck::Find(type)(bytes), DataError) << type << ", case " << cases;
        ++cases;
    }

    int cases = 0;
};

TEST_F(DamagedAssets, OfKeepersAreRefused) {
    using Track = KeeperClip::Track;
    // The unary plus turns each lambda into a plain function pointer. Without it the list would
    // have no common type and T could not be deduced.
    for (const auto spoil :
         {+[](Track& track) { track.bone = KeeperPose::maxBones; }, +[](Track& track) { track.move = BoneMove(-1); },
          +[](Track& track) { track.firstKey = INT_MAX; }, +[](Track& track) { track.keyCount = 0; }})
        ExpectRefused("KeeperClip", "idle", 2, spoil);
    // NAN fails every ordered comparison, so a check that only looks for times that are too small
    // or too large would let it pass.
    ExpectRefused("KeeperClip", "idle", 1, +[](KeeperClip::Key& key) { key.time = NAN; });

    const char* model = "moss-1-1";
    ExpectRefused("KeeperModel", model, 0, +[](KeeperModel::Counts& counts) { counts.headBone = 40; });
    ExpectRefused("KeeperModel", model, 0, +[](KeeperModel::Counts& counts) { counts.lined = 1 << 20; });
    // The first bone would become its own parent, and a walk up to the root would never end.
    ExpectRefused("KeeperModel", model, 1, +[](KeeperModel::Bone& bone) { bone.parent = 0; });
    ExpectRefused("KeeperModel", model, 2, +[](KeeperModel::Vertex& vertex) { vertex.traits.x = 200; });
    ExpectRefused("KeeperModel", model, 3, +[](std::uint16_t& index) { index = 0xFFFF; });
}

TEST_F(DamagedAssets, OfPicturesAndTheFontAreRefused) {
    // A slot of 65536 by 65536 has 2^32 pixels, which wraps to 0 in 32 bits, so its area must not
    // be judged by such a product.
    for (const auto spoil :
         {+[](Picture& picture) { picture.packedBytes += 8; },
          +[](Picture& picture) { picture.slotSize = {1 << 16, 1 << 16}; },
          +[](Picture& picture) { picture.texture = reinterpret_cast<TextureContent*>(8); },
          +[](Picture& picture) { picture.size.x = 0; }, +[](Picture& picture) { picture.uv.min.y = INFINITY; }})
        ExpectRefused("Picture", "Coin_3", 0, spoil);
    ExpectRefused("Font", "main", 0, +[](char& firstByte) { firstByte = 'x'; });
    ExpectRefused("Font", "main", 2, +[](Vector2Int& fieldSize) { fieldSize.y *= 2; });
}

}  // namespace
