#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"
#include "Texture.h"

namespace engine {
// A camera's matrices and settings, ready for drawing. Left-handed: x right, y up, z away from the viewer.
struct View {
    Matrix4 toView{1}, toClip{1}; // world to view space; view to clip space
    Matrix4 worldToClip{1};
    Vector3 eye{0}, right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
    float nearClip = .2f, farClip = 200;
    float tangent = 1; // of half the vertical field of view
    float aspect = 1;  // width / height
    LayerMask layers = AllLayers;

    bool Sees(const Bounds& bounds) const;
};

// Looks along its z axis. A disabled camera draws nothing, but its view and conversions still work.
class Camera : public Component {
public:
    float fieldOfView = 60; // degrees, vertical
    float nearClip = .2f, farClip = 200;
    float depth = 0; // cameras draw in ascending order of depth
    LayerMask cullingMask = AllLayers;
    Ref<RenderTexture> target; // null: the window's image
    enum class Background { Sky, Transparent };
    Background background = Background::Sky; // shown where nothing is drawn

    static Ref<Camera> Main();             // the first active one tagged "MainCamera", or null
    static std::vector<Ref<Camera>> All(); // active ones, in drawing order
    void Render();                         // immediately, with the current settings

    // Viewport: 0 … 1 from the lower left; z is the depth in metres, negative behind the camera. Screen: the same in pixels of the image.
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
