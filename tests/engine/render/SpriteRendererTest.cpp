/*
 * Checks sprites from their anchors to the vertices recorded for them: pivots, unknown names, hit
 * tests, sliced borders and the merging of colour and material. Tests set up a renderer on the
 * fixture's object and then ask it directly, or call Record and look at the draw list.
 */
#include "tests/engine/render/RenderTest.h"

namespace {

using SpriteRendererTest = RenderTest;

TEST_F(SpriteRendererTest, PicturesAreAnchoredWhereTheyStand) {
    // Anchors are in picture pixels from the lower left, while Pivot is a fraction of Size, hence
    // the product below.
    const std::pair<Sprite, Vector2> fromLowerLeft[] = {{"Coin_1", Vector2(64, 36) * 0.85f},
                                                        {"FruitTree_2", Vector2(64, 36) * 0.85f},
                                                        {"FruitTree_6", {128, 72}},
                                                        {"ground-sand-dry", {64, 60}},
                                                        {"scene-tree", {88, 36}},
                                                        {"shadow", Vector2(64, 40) * 0.85f},
                                                        {"ui-button-go", {56, 52}},
                                                        {"backdrop-level", {800, 450}}};
    for (const auto& [sprite, anchor] : fromLowerLeft)
        EXPECT_LT(glm::distance(sprite.Pivot() * sprite.Size(), anchor), 1e-3f) << sprite.ToText();
}

TEST_F(SpriteRendererTest, AMissingPictureIsToldOnceAndDrawsNothing) {
    AddBox(object, {{1, 1}, {5, 5}}).sprite = "no-such-picture";
    EXPECT_EQ(Record().QuadCount(), 0);
    EXPECT_EQ(log.TakeWarnings(), Lines{"There is no picture no-such-picture"});
}

TEST_F(SpriteRendererTest, IsHitOnlyWhereItHasInk) {
    auto& tile = object.Add<SpriteRenderer>();
    tile.sprite = "ground-grass-normal";
    object.localPosition = {5, 5, 0};
    // This scale makes one unit one picture pixel, so 50 and 28 below are pixels.
    object.localScale = Vector3(artPerUnit);
    EXPECT_TRUE(tile.Covers({5 + 50, 5}));
    EXPECT_TRUE(tile.Covers({5, 5 - 28}));
    // Each offset alone hits, but both together land in an empty corner of the picture's
    // rectangle.
    EXPECT_FALSE(tile.Covers({5 + 50, 5 - 28}));
    // A scale of zero cannot be inverted, so the hit test has to answer no by itself.
    object.localScale = {};
    EXPECT_FALSE(tile.Covers({6, 5}));
}

TEST_F(SpriteRendererTest, SlicesKeepTheirBordersAndShrinkThemWhenTheyDoNotFit) {
    // The box is 10 units wide and 1 high. The width holds both borders of 80, which puts the
    // inner columns at 80 and 849 - 80 = 769.
    auto& panel = AddBox(object, {{2, 2}, {12, 3}});
    panel.sprite = "ui-panel";  // borders of 80, at the bottom 84
    panel.sliced = true;
    std::set<int> columns, rows;
    for (const DrawList::Vertex& vertex : Record().vertices) {
        columns.insert(RoundToInt((vertex.position.x - 2) * artPerUnit));
        // One unit of height is less than 84 + 80 = 164 pixels, so both borders shrink by the same
        // factor. Scaled by 164, the edge between them lands on 84 again.
        rows.insert(RoundToInt((vertex.position.y - 2) * 164));
    }
    EXPECT_EQ(columns, (std::set{0, 80, 769, 849}));
    EXPECT_EQ(rows, (std::set{0, 84, 164}));
}

TEST_F(SpriteRendererTest, WhoWroteTheMaterialLastWins) {
    const Color red{1, 0, 0}, green{0, 1, 0};
    auto& renderer = object.Add<SpriteMeshRenderer>();
    renderer.color = red;
    renderer.Material().color.a = 0.5f;
    renderer.Material().grey = 1;
    // A change as small as rounding does not count as a new colour, so the alpha written to the
    // material survives.
    renderer.color.r -= 1e-6f;
    EXPECT_EQ(renderer.Material().color, red.WithAlpha(0.5f));
    // A real change of colour replaces the material's colour, alpha included, but leaves its grey
    // alone.
    renderer.color = green;
    EXPECT_EQ(renderer.Material(), (Look{.color = green, .grey = 1}));

    // Setting the look it already has keeps what was written to the material; a different look
    // throws that away.
    renderer.SetSharedMaterial(renderer.look);
    EXPECT_EQ(renderer.Material().grey, 1);
    renderer.SetSharedMaterial({.grey = 0.5f});
    EXPECT_EQ(renderer.Material(), (Look{.color = green}));
}

}  // namespace
