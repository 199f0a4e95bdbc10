#pragma once
#include "Renderer.h"

namespace engine {
// Particles such as dust, stars and confetti. They are simulated on the CPU in game time, because paint drops score points. They have their
// own random numbers, so that an additional particle does not change a coconut's path.
// An effect's main system is on the first child of the effect's object. Its other systems are on children of that one and play with it.
class ParticleSystem : public Renderer {
public:
    enum class Shape { Puff, Light, Spark, Star, Confetti, Ring, Pop, Drop, Bubble };

    // Emission.
    float duration = 1, startDelay = 0; // seconds; `duration` is the length of one cycle
    bool loop = false, emits = true;
    int burst = 0;              // particles at the start of each cycle
    float rateOverTime = 0;     // particles per second
    float rateOverDistance = 0; // particles per metre that the object moves
    bool playsOnEnable = true;  // starts playing whenever it is enabled

    // Initial state.
    Shape shape = Shape::Puff;
    Vector3 box{0}; // metres
    // Particles start on a circle of this radius (metres) and fly outwards. It is horizontal, or around the cone's axis. Negative: none.
    float ring = -1;
    float cone = -1; // largest angle to the object's z axis, degrees; negative: all directions
    float startSpeed = 0;
    float startLifetime = 1;
    float startSize = .1f, endSize = -1; // metres from centre to edge; endSize below 0: the size does not change
    Color startColor;
    std::vector<Color> startColors; // each particle takes a random one, multiplied by startColor
    bool takesPlayerColor = false;

    // Changes during their lifetime.
    Gradient colorOverLifetime;
    float gravity = 0; // multiplies the world's gravity
    float drag = 0;    // how fast the speed decreases, per second: at 1, about a third of it is left after a second
    float glow = 0;    // 0 … 1: makes particles brighter, and adds their colour to what is behind them
    bool hits = false; // particles collide with bodies, and this object's components receive OnParticleHits

    void Play(bool withChildren = true);
    void Stop(bool withChildren = true); // existing particles finish their lifetime
    bool IsPlaying() const { return m_IsPlaying; }
    bool IsAlive(bool withChildren = true) const; // it is playing or still has particles
    size_t Count() const { return m_Particles.size(); }

    static void AdvanceAll(); // call once per frame, after all objects have moved

    void OnEnable() override;
    void OnDisable() override;
    Bounds WorldBounds() const override;
    bool HasTransparent() const override { return !m_Particles.empty(); }
    void DrawTransparent(const View& view) override;
    Ref<Material> ModelMaterial(size_t index) const override;

private:
    struct Particle {
        Vector3 position, velocity;
        float age = 0, life = 1, size = 1;
        Color color;
        Vector3 axis; // rotation axis of confetti
        float angle = 0, spin = 0;
    };
    void Advance(float seconds);
    void Emit(float seconds);
    void Add(Vector3 at, float age);
    void Move(Particle& particle, float seconds);
    void TellHits();
    Color ColorOf(const Particle& particle) const;

    std::vector<Particle> m_Particles;
    Random m_Random;
    bool m_IsPlaying = false;
    float m_Time = 0; // seconds since Play, including startDelay
    float m_Due = 0;  // fraction of the next particle that is due
    Vector3 m_LastPosition{0};
    std::vector<std::pair<Ref<SceneObject>, ParticleHit>> m_Hits;

    CLASS(ParticleSystem, Renderer, duration, startDelay, loop, emits, burst, rateOverTime, rateOverDistance, playsOnEnable, shape, box,
          ring, cone, startSpeed, startLifetime, startSize, endSize, startColor, startColors, takesPlayerColor, colorOverLifetime, gravity,
          drag, glow, hits)
};
}
