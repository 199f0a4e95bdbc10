#pragma once
#include "Renderer.h"

namespace engine {
// Small things that fly about: dust, stars, confetti. They are worked out on the processor, on game time and with random numbers of their
// own: paint drops score points, and a particle more must not change a coconut's way.
// An effect's first system is the main one, on the first child of the effect's object; others stand below it and play along.
class ParticleSystem : public Renderer {
public:
    enum class Shape { Puff, Light, Spark, Star, Confetti, Ring, Pop, Drop, Bubble };

    // When they come.
    float duration = 1, startDelay = 0; // seconds; of one cycle
    bool loop = false, emits = true;
    int burst = 0;              // at once, at the start of each cycle
    float rateOverTime = 0;     // a second
    float rateOverDistance = 0; // a metre that the object moves
    bool playsAtOnce = true;    // when its object wakes

    // Where and how they start.
    Shape shape = Shape::Puff;
    Vector3 box{0};  // metres
    float ring = -1; // its radius, lying flat or, with a cone, about its axis; they fly outwards
    float cone = -1; // degrees about the object's z axis; else in all directions
    float startSpeed = 0;
    float startLifetime = 1;
    float startSize = .1f, endSize = -1; // metres from the middle to the edge; endSize below 0: it stays
    Color startColor;
    std::vector<Color> startColors; // of several each takes one; startColor multiplies them
    bool takesPlayerColor = false;

    // What becomes of them.
    Gradient colorOverLifetime;
    float gravity = 0; // of the world's
    float drag = 0;
    float glow = 0;
    bool hits = false; // they touch bodies, and its object's components hear OnParticleHits

    void Play(bool withChildren = true);
    void Stop(bool withChildren = true); // living ones finish
    bool IsPlaying() const { return m_IsPlaying; }
    bool IsAlive(bool withChildren = true) const; // it still emits, or some are still flying
    size_t Count() const { return m_Particles.size(); }

    static void AdvanceAll(); // once a frame, when all have moved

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
        Vector3 axis; // confetti turns about it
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
    float m_Time = 0; // since Play, with the delay
    float m_Due = 0;  // parts of the next one
    Vector3 m_LastPosition{0};
    std::vector<std::pair<Ref<SceneObject>, ParticleHit>> m_Hits;

    CLASS(ParticleSystem, Renderer, duration, startDelay, loop, emits, burst, rateOverTime, rateOverDistance, playsAtOnce, shape, box, ring,
          cone, startSpeed, startLifetime, startSize, endSize, startColor, startColors, takesPlayerColor, colorOverLifetime, gravity, drag,
          glow, hits)
};
}
