#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"
#include "Texture.h"

namespace engine {
// What a camera sees, ready for drawing. Left-handed: x right, y up, z into the picture.
struct View {
    Matrix4 toView{1}, toClip{1}; // from the world; from the view
    Matrix4 worldToClip{1};
    Vector3 eye{0}, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    float nearClip = .2f, farClip = 200;
    float tangent = 1; // of half the vertical angle
    float aspect = 1;  // width by height
    LayerMask layers = AllLayers;

    bool Sees(const Bounds& bounds) const;
};

// Looks along its z axis. A disabled camera draws nothing but answers all questions.
class Camera : public Component {
public:
    float fieldOfView = 60; // degrees, vertical
    float nearClip = .2f, farClip = 200;
    float depth = 0; // of several cameras the lowest draws first
    LayerMask cullingMask = AllLayers;
    Ref<RenderTexture> target; // none: the picture itself
    enum class Background { Sky, Clear };
    Background background = Background::Sky; // where nothing is

    static Ref<Camera> Main();             // the first active one tagged "MainCamera", or none
    static std::vector<Ref<Camera>> All(); // active ones, in drawing order
    void Render();                         // at once, with the present settings

    // Viewport: 0 … 1 from the lower left; z is the depth in metres, negative behind. Screen: the same in pixels of the picture.
    Vector3 WorldToViewport(Vector3 world) const;
    Vector3 ViewportToWorld(Vector3 viewport) const;
    Vector3 WorldToScreen(Vector3 world) const;

    View CurrentView() const;
    float Aspect() const;

    void OnEnable() override;
    void OnDisable() override;

    CLASS(Camera, Component, fieldOfView, nearClip, farClip, depth, cullingMask, target, background)
};
}
