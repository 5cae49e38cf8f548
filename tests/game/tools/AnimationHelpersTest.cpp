/*
 * Checks small view helpers frame by frame: a flag that reports its changes, a label that counts
 * dots, and the lookup of interface layers.
 */
#include "game/tools/AnimationHelpers.h"

#include "engine/ui/Label.h"
#include "game/tools/LayerUtils.h"
#include "tests/support/FrameTest.h"
#include "ui/tools/LoaderLabel.h"

using testing::ElementsAre;
using namespace Game;

namespace {

using ViewHelpers = FrameTest;

TEST_F(ViewHelpers, AFlagReportsEachChangeOnceAndNoneFromWhileItWasOff) {
    auto& flag = object.Add<AnimatedFlagSwitch>();
    std::vector<bool> reports;
    const Subscription heard = flag.ChangeEvent.Subscribe([&](bool value) { reports.push_back(value); });
    // The first false equals the starting value and the second true repeats the first, so just two
    // reports are due.
    for (const bool value : {false, true, true, false}) flag.isActive = value, Step();
    object.SetActive(false);
    flag.isActive = true;
    Step();
    object.SetActive(true);
    Step();
    EXPECT_THAT(reports, ElementsAre(true, false));
}

TEST_F(ViewHelpers, ALoaderLabelCountsDotsWhileItIsEnabled) {
    auto& label = object.Add<Label>();
    auto& loader = object.Add<UI::LoaderLabel>();
    Lines shown{label.Text()};
    // The offset moves each sample 0.2 seconds past the change of the dots, so that none is taken
    // right at a tick.
    Wait(0.2);
    for (int second = 0; second < 3; ++second) Wait(1), shown.push_back(label.Text());
    loader.SetEnabled(false);
    Wait(1);
    shown.push_back(label.Text());
    EXPECT_THAT(shown, ElementsAre(".", "..", "...", ".", "."));
}

TEST_F(ViewHelpers, LayersHaveCompanionsInTheInterface) {
    using namespace LayerUtils;
    // Bits 0 and 5 make 33; the numbers 37 and -1 are no layers and must add nothing.
    EXPECT_EQ(GetMask(std::vector{0, 5, 37, -1}), 0b100001);
    EXPECT_EQ(GetUILayer(KeepersLayer), ObjectLayer::Keepers_UI);
    // A layer without a companion falls back to the general interface layer, and so does an
    // invalid one.
    for (const int without : {0, 20, UILayer, -1}) EXPECT_EQ(GetUILayer(without), UILayer);
    EXPECT_EQ(GetMask(UILayers()), ObjectLayer::interfaceMask);
}

}  // namespace
