#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"
#include "Texture.h"

namespace engine {
struct View;

// A sun shines along its z axis from everywhere, a lamp from its place. Only the sun casts shadows. The four lamps that matter most to the
// picture count.
class Light : public Component {
public:
    enum class Kind { Sun, Lamp };
    Kind kind = Kind::Lamp;
    Color color;
    float intensity = 1;
    float range = 10; // metres

    static std::span<Light* const> All(); // active ones
    void OnEnable() override;
    void OnDisable() override;

    CLASS(Light, Component, kind, color, intensity, range)
};

// One kind of place: what its ground, shore, leaves and so on are coloured like, and the light there.
class Theme : public Asset {
public:
    struct Pair {
        Color first, second;
    };
    std::map<std::string, Pair, std::less<>> colors; // of the materials with these names

    Vector3 sun{1.08f, .97f, .8f}, sky{.4f, .39f, .54f}, groundLight{.44f, .34f, .3f};
    Vector3 sunFrom{-.45f, 1, -.35f}; // a direction
    Color haze = Color::FromHex(0xbfe9ea);
    float hazeFrom = 12.5f, hazePerMetre = .075f, hazeMost = .85f; // metres; parts of the picture
    float cornerRadius = .5f, cornerStrength = 2.6f;               // metres; how dark corners get
    float apesEdge = .5f;                                          // how bright the edge is by which they stand out from the ground

    float shadowReach = 16; // metres from the camera. The less, the finer are the shadows
    float seenFrom = 0;     // metres: haze and shadows are meant for cameras that far from the play, and follow others. 0: they don't

    CLASS(Theme, Asset, sun, sky, groundLight, sunFrom, haze, hazeFrom, hazePerMetre, hazeMost, cornerRadius, cornerStrength, apesEdge,
          shadowReach, seenFrom)
};

// Light, haze and colours of a level. One a scene, where its play is.
class Surroundings : public Component {
public:
    static inline float shadowDistance = 100; // metres from the camera; nothing further away casts or takes shadows
    std::string theme;                        // none: the world that is played in

    Ref<Texture> canopy;                  // the shadow of what hangs high above the play; not in the plain picture
    float canopyDepth = .9f;              // how much of the sun it keeps off
    static constexpr int canopySize = 16; // metres about the middle that its picture shows

    static const Surroundings* Active();                       // or none
    static const Theme& Current();                             // of the active one, or the beach
    static float HowFar(const View& view, const Theme& theme); // 2: the camera is twice as far from the play as the theme is meant for
    void OnEnable() override;
    void OnDisable() override;

private:
    static void ColourMaterials(); // as all active themes say, the newest last

    Ref<Theme> m_Theme;

    CLASS(Surroundings, Component, theme, canopy, canopyDepth)
};
}
