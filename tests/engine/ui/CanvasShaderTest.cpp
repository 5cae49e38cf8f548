/*
 * Checks that a shader component hands its values to the Image beside it in coarse steps and takes
 * its effect back when destroyed.
 */
#include "engine/ui/CanvasShader.h"

#include "engine/ui/Image.h"
#include "tests/support/FrameTest.h"

namespace {

using CanvasShaderTest = FrameTest;

TEST_F(CanvasShaderTest, SmallChangesReachTheImageOnlyWhenTheyHaveAddedUp) {
    const Image& image = object.Add<Image>();
    auto& shine = object.Add<CanvasShaderShining>();
    shine.edgePosition = shine.edgeWidth = 0;
    // Compared with the 0 last passed on, 0.008 is still too little; 0.012 is enough.
    for (const float alpha : {0.f, 0.004f, 0.008f}) {
        shine.alpha = alpha;
        Step();
        EXPECT_EQ(image.effect, Effect());
    }
    shine.alpha = 0.012f;
    Step();
    EXPECT_EQ(image.effect, (Effect{Effect::Kind::Shining, 0.012f}));
    shine.Destroy();
    EXPECT_EQ(image.effect, Effect());
}

}  // namespace
