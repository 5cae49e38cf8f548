#pragma once

#include <vector>

#include "engine/render/Look.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

// Sparkles, dust, confetti: small pictures that are thrown out, fly and fade. It runs on engine time, with or without a
// window. Lengths are in the units of its object, angles in degrees; of a pair, each particle draws a value between x
// and y. A system that neither emits nor has particles costs nothing.
class ParticleSystem : public Renderer {
public:
    // When particles are born
    bool playOnAwake = true;  // whenever it is enabled
    bool looping = false;
    float startDelay = 0;
    float duration = 1;
    int burst = 0;   // at the start of each round
    float rate = 0;  // a second
    float rateOverDistance = 0;
    int maxParticles = 200;

    // Where particles are born, and where they fly
    Vector2 area{};    // half the width and height of the ellipse in which they appear
    bool box = false;  // a rectangle instead
    Vector2 direction{0, 360};
    bool radial = false;  // away from the middle instead
    Vector2 speed{1};
    Vector2 gravity{};
    float drag = 0;           // how fast speed is lost, a second
    float sway = 0;           // how far they swing from side to side
    bool worldSpace = false;  // they stay behind when the object moves

    // How particles look
    std::vector<Sprite> sprites;  // each takes one of them
    std::vector<Color> colors;    // and one of these
    Vector2 lifetime{1};
    Vector2 size{0.3f};  // the width
    Vector2 rotation{}, spin{};
    bool alignToMotion = false;  // the picture's top goes first
    bool additive = false;
    Color color;  // over all

    // Values spread evenly over a particle's life.
    std::vector<float> sizeOverLife;
    std::vector<float> alphaOverLife{1, 1, 1, 0};
    std::vector<Color> colorOverLife;

    // These also reach the systems below its object, unless told otherwise.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);           // no new particles; those that fly go on
    void Clear(bool withChildren = true);          // those that fly vanish
    bool IsAlive(bool withChildren = true) const;  // it emits, or particles still fly

    void Emit(int count);
    bool IsEmitting() const { return emitting; }
    int ParticleCount() const { return static_cast<int>(particles.size()); }

    void OnEnabled() override;
    void OnDisabled() override;
    void Draw(Painter& painter) override;

    FIELDS(ParticleSystem, Inherited<Sorted>(*this), playOnAwake, looping, startDelay, duration, burst, rate,
           rateOverDistance, maxParticles, area, box, direction, radial, speed, gravity, drag, sway, worldSpace,
           sprites, colors, lifetime, size, rotation, spin, alignToMotion, additive, color, sizeOverLife, alphaOverLife,
           colorOverLife)

private:
    friend class LiveParticles;

    struct Particle {
        Vector2 position, velocity;
        float age, lifetime, size, rotation, spin, phase;
        int sprite, color;
    };

    void Wake();
    void Step(float seconds);
    void EmitDue(float seconds);

    std::vector<Particle> particles;
    bool awake = false;  // it is among those that the frame moves on
    bool emitting = false;
    bool burstDue = false;
    float time = 0;  // in the round; below zero during the delay
    float owed = 0;  // the part of a particle that the rates have not given yet
    std::optional<Vector2> lastPosition;
};
