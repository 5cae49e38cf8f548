/*
 * Plays clips on a keeper and follows its displacement as time passes, then records frames to
 * check where the head points, how a crowd is laid out on sheets and how an unknown species is
 * reported. The two clip tests record no frame themselves, so their results must come from
 * stepping alone.
 */
#include "engine/render/keepers/KeeperRenderer.h"

#include "tests/engine/render/RenderTest.h"

namespace {

struct KeeperRendererTest : RenderTest {
    KeeperRenderer& keeper = object.Add<KeeperRenderer>();
};

TEST_F(KeeperRendererTest, ClipsTakeTheirTimeWithoutAWindow) {
    keeper.Play("sault_1");
    Wait(0.7);
    EXPECT_GT(keeper.Displacement().y, 0.2f);
    // Together with the 0.7 before, this stops 0.05 seconds short of the end; the next wait goes
    // 0.05 past it.
    Wait(KeeperRenderer::ClipLength("sault_1") - 0.75);
    EXPECT_FALSE(keeper.IsClipOver());
    Wait(0.1);
    EXPECT_TRUE(keeper.IsClipOver());
    keeper.Play("fly");
    Wait(3);
    EXPECT_FALSE(keeper.IsClipOver());
}

TEST_F(KeeperRendererTest, BlendsFromThePoseItHad) {
    keeper.Show("sault_1", 0.7f, 0);
    const float height = keeper.Displacement().y;
    // A blend of 0.2 seconds must start from the old height without a jump, and has ended after
    // 0.25.
    keeper.Show("idle", 0, 0.2f);
    EXPECT_FLOAT_EQ(keeper.Displacement().y, height);
    Wait(0.25);
    EXPECT_FLOAT_EQ(keeper.Displacement().y, 0);
}

// Whatever the clip and the body do, up to what the neck allows.
TEST_F(KeeperRendererTest, TurnsItsFaceToThePlayer) {
    keeper.species = "moss";
    // The z parts of the three rows form the third column of the head's matrix, the direction it
    // faces. The result is its angle to the z axis, which has no sign, so both sides share the
    // same expectations.
    const auto awayFromPlayer = [this](KeeperModel::Glance glance) {
        keeper.glance = glance;
        Record();
        const KeeperPicture& picture = list.keepers.front().picture;
        const glm::mat3x4& head = picture.places[picture.model->counts.headBone];
        return glm::degrees(std::acos(glm::normalize(Vector3(head[0].z, head[1].z, head[2].z)).z));
    };
    for (const float side : {50.f, -50.f}) {
        keeper.angle = side;
        const float turned = awayFromPlayer({});
        // The clip moves the head too, hence the wide tolerance; the later checks compare with the
        // angle measured here.
        EXPECT_NEAR(turned, 50, 15);
        EXPECT_NEAR(awayFromPlayer({.share = 0.5f}), turned / 2, 3);
        EXPECT_NEAR(awayFromPlayer({.share = 1}), 0, 1);
        // The limit lets the head come only 20 degrees closer, from about 50 to about 30.
        EXPECT_NEAR(awayFromPlayer({.share = 1, .mostDegrees = 20}), turned - 20, 3);
        EXPECT_NEAR(awayFromPlayer({.share = 1, .offset = {12, 0, 0}}), 12, 1);
    }
}

TEST_F(KeeperRendererTest, SquaresOfACrowdNeverOverlapOrLeaveTheirSheet) {
    // Otherwise the keeper of the fixture would be a forty-first job.
    keeper.Destroy();
    object.localPosition = {10, 1, 0};
    for (int i = 0; i < 40; ++i) {
        auto& one = object.AddChild("keeper").Add<KeeperRenderer>();
        one.species = "moss";
        // 7 and 40 share no factor, so every unit from 1 to 40 occurs once, in mixed order: 1, 8,
        // 15 and so on.
        one.unit = 1 + i * 7 % 40;
    }
    const auto square = [](const KeeperJob& job) { return Rect{job.corner, job.corner + job.pixels}; };
    ASSERT_EQ(Record().keepers.size(), 40u);
    for (const KeeperJob& job : list.keepers) {
        EXPECT_LE(std::max(job.corner.x, job.corner.y) + job.pixels, KeeperJob::sheetSize);
        // Looks only at earlier jobs, so each pair is compared once.
        for (const KeeperJob* other = list.keepers.data(); other != &job; ++other)
            EXPECT_FALSE(other->sheet == job.sheet && square(*other).Overlaps(square(job)));
    }
}

TEST_F(KeeperRendererTest, AnUnknownSpeciesIsToldOnce) {
    keeper.species = "goose";
    Record();
    // The second frame must draw nothing and add no second message.
    EXPECT_EQ(Record().QuadCount(), 0);
    EXPECT_EQ(log.TakeErrors(), Lines{"There is no species of keeper named \"goose\""});
}

}  // namespace
