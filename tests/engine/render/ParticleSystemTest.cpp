/*
 * Steps particle systems through time and counts what is alive, then checks where a particle is
 * drawn after its object moved. The fixture adds the system and at once switches its object off,
 * so a test can set the fields first and start it by switching the object on.
 */
#include "engine/render/ParticleSystem.h"

#include "tests/engine/render/RenderTest.h"

namespace {

struct ParticleSystemTest : RenderTest {
    ParticleSystemTest() { object.SetActive(false); }

    ParticleSystem& system = object.Add<ParticleSystem>();
};

TEST_F(ParticleSystemTest, LivesUntilTheLastParticleOfItsChildrenIsGone) {
    system.burst = 5;
    system.duration = 0.1f;
    system.lifetime = Vector2(0.5f);
    auto& late = object.AddChild("late").Add<ParticleSystem>();
    late.startDelay = 1;
    // 20 a second for 0.52 seconds gives 10.4, so ten whole particles.
    late.rate = 20;
    late.duration = 0.52f;
    object.SetActive(true);
    Wait(0.3);
    EXPECT_EQ(system.ParticleCount(), 5);
    Wait(0.5);
    // With false the system answers for itself alone; without it, the child that has yet to start
    // keeps it alive.
    EXPECT_FALSE(system.IsAlive(false));
    EXPECT_EQ(late.ParticleCount(), 0);
    Wait(1);
    EXPECT_EQ(late.ParticleCount(), 10);
    EXPECT_TRUE(system.IsAlive());
    Wait(0.8);
    EXPECT_FALSE(system.IsAlive());
}

TEST_F(ParticleSystemTest, StoppingLetsThemFlyAndSwitchingOffDoesNot) {
    system.playOnAwake = false;
    system.looping = true;
    system.burst = 4;
    system.duration = 0.2f;
    // Bursts at 0, 0.2 and 0.4 seconds give 4, 4 and only 2 more. When the first burst has died
    // after the stop, 6 remain.
    system.maxParticles = 10;
    object.SetActive(true);
    Wait(0.1);
    EXPECT_FALSE(system.IsAlive());
    system.Play();
    Wait(0.9);
    EXPECT_EQ(system.ParticleCount(), 10);
    system.Stop();
    Wait(0.2);
    EXPECT_EQ(system.ParticleCount(), 6);
    object.SetActive(false);
    EXPECT_FALSE(system.IsAlive());
}

TEST_F(ParticleSystemTest, InWorldSpaceTheyStayWhereTheyWereBorn) {
    for (const bool worldSpace : {true, false}) {
        system.worldSpace = worldSpace;
        // Without speed, only the move of the object can shift the particle.
        system.speed = {};
        object.localPosition = {4, 4, 0};
        object.localScale = Vector3(2);
        object.SetActive(true);
        system.Emit(1);
        object.localPosition.x = 9;
        ASSERT_EQ(Record().QuadCount(), 1);
        EXPECT_NEAR((list.vertices[0].position.x + list.vertices[2].position.x) / 2, worldSpace ? 4 : 9, 1e-3f);
        // Switching off removes the particle, so the second round again finds a single quad.
        object.SetActive(false);
    }
}

}  // namespace
