#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"
#include "Texture.h"

namespace engine {
struct View;

// A sun is a directional light along its z axis, a lamp is a point light. Only the sun casts shadows. Only the four lamps that matter most
// to the view are used.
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

// The theme of a world: the colours of its ground, shore, leaves and so on, and its light.
class Theme : public Asset {
public:
    struct Pair {
        Color first, second;
    };
    std::map<std::string, Pair, std::less<>> colors; // by the name of the material that gets them

    // Colours of the sunlight, and of the light from above and below. Linear.
    Vector3 sun{1.08f, .97f, .8f}, sky{.4f, .39f, .54f}, groundLight{.44f, .34f, .3f};
    Vector3 sunFrom{-.45f, 1, -.35f}; // direction towards the sun
    Color haze = Color::FromHex(0xbfe9ea);
    // Haze starts at hazeFrom metres from the camera. Its share of the colour grows by hazePerMetre, up to hazeMost.
    float hazeFrom = 12.5f, hazePerMetre = .075f, hazeMost = .85f;
    float occlusionRadius = .5f, occlusionStrength = 2.6f; // ambient occlusion: its reach in metres, and how dark corners get
    float rimLight = .5f;                                  // brightness of the rim light that makes apes stand out from the ground

    float shadowReach = 16; // metres from the camera. Shadows are sharper if it is short
    // Metres from the camera to the play area for which haze and shadowReach are set. They scale with the real distance. 0: no scaling.
    float cameraDistance = 0;

    CLASS(Theme, Asset, sun, sky, groundLight, sunFrom, haze, hazeFrom, hazePerMetre, hazeMost, occlusionRadius, occlusionStrength,
          rimLight, shadowReach, cameraDistance)
};

// Light, haze and colours of a level. Each scene has one, positioned at the play area.
class Surroundings : public Component {
public:
    static inline float shadowDistance = 100; // metres from the camera at which all shadows end
    std::string theme;                        // empty: the theme of the current world

    Ref<Texture> canopy;                  // shadow of something high above the play area; not in Plain quality
    float canopyDepth = .9f;              // how dark that shadow is, 0 … 1
    static constexpr int canopySize = 16; // width and depth of the area that the texture covers, metres

    static const Surroundings* Active(); // or null
    static const Theme& Current();       // of the active one, or the default values
    // Camera distance relative to theme.cameraDistance. 2: the camera is twice as far from the play area as the theme expects.
    static float DistanceScale(const View& view, const Theme& theme);
    void OnEnable() override;
    void OnDisable() override;

private:
    static void ColourMaterials(); // applies all active themes, the newest last

    Ref<Theme> m_Theme;

    CLASS(Surroundings, Component, theme, canopy, canopyDepth)
};
}
