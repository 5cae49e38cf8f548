#include "game/views/ground/MistViewPartFactory.h"

#include "framework/assets/BaseResourceManager.h"
#include "tests/support/ContentTest.h"

namespace {

using MistViewPartFactoryTest = ContentTest;

TEST_F(MistViewPartFactoryTest, OnlyAMistWithAPaletteHasPartsOfItsOwn) {
    ASSERT_EQ(Pack({{"templates/Fog.yaml", "{assetType: MistViewPart, MistViewPartConfig: {viewParts: ['', '']}}"},
                    {"templates/Haze.yaml", "{assetType: MistViewPart, MistViewPartConfig: {viewParts: []}}"}}),
              Lines());
    auto& manager = frame.Root().AddChild("resources").Add<Orvalib::BaseResourceManager>();
    auto& factory = *manager.AddFactory<Game::MistViewPartFactory>();
    manager.StartRoutine(manager.Init());
    Step(2);

    const Sprite* first = factory.FindPart("Fog", 0);
    ASSERT_TRUE(first);
    EXPECT_EQ(factory.FindPart("Fog", 3), first + 1);
    EXPECT_EQ(factory.FindPart("Fog", -1), first);
    EXPECT_FALSE(factory.FindPart("Haze", 0));
    EXPECT_FALSE(factory.FindPart("Smoke", 0));
}

}  // namespace
