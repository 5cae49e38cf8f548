/*
 * Throws out small pictures, moves them and draws them. Play and Emit put a system on the list in
 * LiveParticles, which steps it after the animations until it neither emits nor has particles. A
 * step first ages, moves and removes the particles, then lets EmitDue turn elapsed time and
 * distance into a count for Emit. Draw changes no particle: it works out look and place from the
 * values drawn at birth and the age.
 */
#include "engine/render/ParticleSystem.h"

#include "engine/core/Clock.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/core/Random.h"
#include "engine/render/Painter.h"

COMPONENT(ParticleSystem)

namespace {

float Between(Vector2 range) { return Random::Cosmetic().Range(range.x, range.y); }

// Gives an index, not the element, so a particle follows later changes to the list.
template <class T>
int AnyOf(const std::vector<T>& choices) {
    return Random::Cosmetic().Range(0, static_cast<int>(choices.size()));
}

template <class T>
T OverLife(const std::vector<T>& values, float share, T otherwise) {
    if (values.size() < 2) return values.empty() ? otherwise : values.front();
    const float place = share * (values.size() - 1);
    // The cap keeps `before + 1` inside the list when the share reaches 1. With {1, 1, 1, 0} and a
    // share of 0.9, the place is 2.7, so the result lies 0.7 of the way from 1 to 0: 0.3.
    const std::size_t before = std::min<std::size_t>(place, values.size() - 2);
    return Lerp(values[before], values[before + 1], place - before);
}

Vector2 Towards(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }

// This one and, if wanted, all others on its object and below it.
template <class Callback>
void ForSystems(const ParticleSystem& first, bool withChildren, Callback callback) {
    // A lambda cannot name itself, so it is handed itself as `again` to go down the tree.
    const auto visit = [&](const auto& again, const SceneObject& object) -> void {
        for (const auto& component : object.Components())
            if (auto* system = dynamic_cast<ParticleSystem*>(component.get()))
                if (withChildren || system == &first) callback(*system);
        if (withChildren)
            for (const auto& child : object.Children()) again(again, *child);
    };
    visit(visit, first.Object());
}

}  // namespace

// The systems that emit or have particles. They move on after the animations, which may have moved or started them.
class LiveParticles {
public:
    explicit LiveParticles(Frame& frame) : stepping(frame.AnimatedEvent.Subscribe([this] { Step(); })) {}

    std::vector<Ref<ParticleSystem>> systems;

private:
    void Step() {
        // A listed system stays `awake` while it steps, so the Wake inside Emit adds nothing to
        // the vector being walked here.
        std::erase_if(systems, [](const Ref<ParticleSystem>& system) {
            if (!system) return true;
            system->Step(static_cast<float>(clocks.engineDelta));
            system->awake = system->emitting || !system->particles.empty();
            return !system->awake;
        });
    }

    // Declared after `systems`, so it is destroyed before the list that Step uses.
    Subscription stepping;
};

void ParticleSystem::Play(bool withChildren) {
    ForSystems(*this, withChildren, [](ParticleSystem& system) {
        // A loop that is already running is left alone. A single round starts over, and its flying
        // particles stay.
        if (!system.IsActiveInTree() || (system.emitting && system.looping)) return;
        system.emitting = system.burstDue = true;
        system.time = -system.startDelay;
        system.owed = 0;
        system.lastPosition.reset();
        system.Wake();
    });
}

void ParticleSystem::Stop(bool withChildren) {
    ForSystems(*this, withChildren, [](ParticleSystem& system) { system.emitting = false; });
}

void ParticleSystem::Clear(bool withChildren) {
    ForSystems(*this, withChildren, [](ParticleSystem& system) { system.particles.clear(); });
}

// A system still waiting out its start delay counts as alive, since Play has already set
// `emitting`.
bool ParticleSystem::IsAlive(bool withChildren) const {
    bool alive = false;
    ForSystems(*this, withChildren,
               [&](ParticleSystem& system) { alive |= system.emitting || !system.particles.empty(); });
    return alive;
}

void ParticleSystem::Emit(int count) {
    // With 190 particles of at most 200, a call for 30 gives 10.
    count = std::min(count, maxParticles - ParticleCount());
    if (count <= 0 || !IsActiveInTree()) return;
    Wake();
    const Vector2 origin = worldSpace ? Vector2(Object().Position()) : Vector2();
    // In world space, places are kept along the object's axes but measured from the world's
    // origin; Draw undoes this by dropping only the origin of the transform.
    const Affine toLocal = worldSpace ? Object().LocalToWorld().Inverse() : Affine();
    for (; count > 0; --count) {
        const Vector2 spot = box ? Vector2{Between({-1, 1}), Between({-1, 1})} : Random::Cosmetic().InsideUnitCircle();
        // The middle has no direction away from itself, and normalizing zero would give NaN, so
        // such a particle uses `direction`.
        const Vector2 heading = radial && spot != Vector2() ? glm::normalize(spot) : Towards(Between(direction));
        particles.push_back({toLocal.Direction(origin) + spot * area, heading * Between(speed), 0, Between(lifetime),
                             Between(size), Between(rotation), Between(spin), Between({0, 360}), AnyOf(sprites),
                             AnyOf(colors)});
    }
}

void ParticleSystem::OnEnabled() {
    Renderer::OnEnabled();
    if (playOnAwake) Play(false);
}

void ParticleSystem::OnDisabled() {
    Renderer::OnDisabled();
    // The system stays listed until the next step drops it. `awake` is left set, so enabling it
    // again before then does not list it twice.
    emitting = false;
    particles.clear();
}

void ParticleSystem::Wake() {
    if (!std::exchange(awake, true)) Frame::Current().Room<LiveParticles>().systems.push_back(this);
}

void ParticleSystem::Step(float seconds) {
    // Exponential decay makes the loss independent of the frame rate: two half steps keep as much
    // as one whole step.
    const float kept = drag == 0 ? 1 : std::exp(-drag * seconds);
    for (Particle& particle : particles) {
        particle.age += seconds;
        particle.velocity = particle.velocity * kept + gravity * seconds;
        particle.position += particle.velocity * seconds;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
    if (emitting) EmitDue(seconds);
}

void ParticleSystem::EmitDue(float seconds) {
    time += seconds;
    // Nothing is owed during the delay, neither for time nor for distance.
    if (time < 0) return;
    if (std::exchange(burstDue, false)) Emit(burst);

    owed += rate * seconds;
    if (rateOverDistance > 0) {
        const Vector2 here = Object().Position();
        // The first step after Play has no last position and counts no distance, so a jump made
        // while stopped throws out nothing. The way is turned into the object's units.
        const Vector2 way = Object().LocalToWorld().Inverse().Direction(here - lastPosition.value_or(here));
        owed += rateOverDistance * glm::length(way);
        lastPosition = here;
    }
    Emit(FloorToInt(owed));
    // The fraction is carried on: at a rate of 30 and steps of 0.05 seconds, 1.5 gives one
    // particle, then 2.0 gives two. Whole particles refused by the limit are not made up later.
    owed -= std::floor(owed);

    if (time < duration) return;
    // A loop begins its next round with a new burst; otherwise emission ends here.
    emitting = burstDue = looping;
    time = std::max(time - duration, 0.f);
}

void ParticleSystem::Draw(Painter& painter) {
    static const Sprite glow("fx-glow");
    // Those that stay behind are measured like the object, but from the world's origin.
    Affine space = painter.transform;
    if (worldSpace) space.origin = {};
    for (const Particle& particle : particles) {
        const float life = particle.age / particle.lifetime;
        // The index can lie outside the list when that is empty or has shrunk since birth; the
        // glow then stands in.
        const Sprite& sprite = particle.sprite < std::ssize(sprites) ? sprites[particle.sprite] : glow;
        Color tint = color * OverLife(colorOverLife, life, {});
        if (particle.color < std::ssize(colors)) tint = tint * colors[particle.color];
        tint.a *= OverLife(alphaOverLife, life, 1.f);

        // The swing is added only for drawing, so it never builds up in the position. The random
        // phase keeps particles from swinging in step.
        const float swing = sway == 0 ? 0 : sway * Towards(particle.phase + 200 * particle.age).y;
        // A picture's top points to 90 degrees, so upward motion gives no turn and motion to the
        // right gives -90.
        const float heading =
            alignToMotion ? glm::degrees(std::atan2(particle.velocity.y, particle.velocity.x)) - 90 : 0;
        painter.transform = space * Affine::Of({particle.position.x + swing, particle.position.y, 0},
                                               heading + particle.rotation + particle.spin * particle.age, Vector3(1));
        // `size` is a width in units: 0.3 for a sprite 60 wide gives a scale of 0.005. The lower
        // bound avoids dividing by zero.
        const float scale = particle.size * OverLife(sizeOverLife, life, 1.f) / std::max(sprite.Size().x, 1.f);
        painter.DrawAtPivot(sprite, Vector2(scale), {.color = tint, .additive = additive});
    }
}
