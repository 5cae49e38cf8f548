#include "game/views/ground/MistViewPartFactory.h"

#include "framework/assets/BaseResourceManager.h"
#include "tests/support/ContentTest.h"

namespace {

using MistViewPartFactoryTest = ContentTest;

TEST_F(MistViewPartFactoryTest, AMistWithoutAPaletteOfItsOwnTakesADefaultOne) {
    ASSERT_EQ(
        Pack({{"templates/Fog.yaml", "{assetType: MistViewPart, MistViewPartConfig: {viewParts: [mist-4, mist-5]}}"},
              {"templates/Haze.yaml", "{assetType: MistViewPart, MistViewPartConfig: {viewParts: []}}"},
              {"templates/DefaultPremiumPalette.yaml",
               "{assetType: MistViewPart, MistViewPartConfig: {viewParts: [mist-1, mist-3]}}"}}),
        Lines());
    auto& manager = frame.Root().AddChild("resources").Add<Orvalib::BaseResourceManager>();
    auto& factory = *manager.AddFactory<Game::MistViewPartFactory>();
    manager.StartRoutine(manager.Init());
    Step(2);

    using Parts = std::vector<Sprite>;
    EXPECT_EQ(factory.PartsFor("Fog", 0, false), Parts{"mist-4"});
    EXPECT_EQ(factory.PartsFor("Fog", 3, true), Parts{"mist-5"});
    EXPECT_EQ(factory.PartsFor("Fog", -1, false), Parts{"mist-4"});
    EXPECT_EQ(factory.PartsFor("Haze", 0, false), Parts());
    EXPECT_EQ(factory.PartsFor("Smoke", 1, false).size(), 6u);
    EXPECT_EQ(factory.PartsFor("Smoke", 1, true), (Parts{"mist-1", "mist-3"}));
}

}  // namespace
