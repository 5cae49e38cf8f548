#include "game/views/sound/SoundFactory.h"

#include "framework/assets/AssetProvider.h"
#include "tests/support/FrameTest.h"

using namespace Game;

using SoundFactoryTest = FrameTest;

TEST_F(SoundFactoryTest, TellsSingleSoundsFromVariants) {
    App::SoundFactory factory;
    Orvalib::ResourcesFolderWrapper shipped;
    factory.AddPackage(shipped);

    EXPECT_EQ(factory.GetClip(Sfx::sfx_tap_1).Text(), "sfx_tap_1");
    EXPECT_EQ(factory.GetTakes(Sfx::sfx_tap_1).Get(1).Text(), "sfx_tap_1_2");
    EXPECT_EQ(factory.GetClip(Sfx::sfx_creature_harvest).Text(), "sfx_creature_harvest");
    EXPECT_EQ(factory.GetClip(SfxN::sfx_creature_harvest, -1).Text(), "sfx_creature_harvest_1");
    EXPECT_EQ(factory.GetClip(SfxN::sfx_merge_coins, 7).Text(), "sfx_merge_coins_2");
    EXPECT_GT(factory.GetClipLength(SfxN::sfx_merge_coins_max, 0), 0);
    EXPECT_FALSE(factory.HasClip(Sfx::none));
    EXPECT_THROW(factory.GetClip(SfxN::sfx_none), DataError);
}
