#pragma once
#include "engine/data/Registry.h"
#include "Texture.h"

namespace engine {
enum class KernelSize { Small, Medium, Large, VeryLarge };

// Blurs what is further away than the focus; nearer objects stay sharp. Focus distance in metres, focal length in millimetres.
struct DepthOfField {
    float focusDistance = 10, aperture = 5.6f, focalLength = 50;
    bool useCameraFieldOfView = false;          // calculates the focal length from the camera's field of view
    KernelSize kernelSize = KernelSize::Medium; // limits the blur's radius

    // The blur's radius at depth z is Strength · (z − focusDistance) / z, at most Largest. Both are fractions of the image's height.
    float Strength(float tangent) const; // tangent: of half the vertical field of view
    float Largest() const;
    RECORD(focusDistance, aperture, focalLength, useCameraFieldOfView, kernelSize)
};

class PostProfile : public Asset {
public:
    bool isActive = true;
    DepthOfField depthOfField;
    CLASS(PostProfile, Asset, isActive, depthOfField)
};

// Applies depth of field before transparent objects are drawn, so that confetti in front of a distant wall stays sharp.
class PostBehaviour : public Component {
public:
    Ref<PostProfile> profile;
    CLASS(PostBehaviour, Component, profile)
};

// Also blurs transparent objects: for the whole image behind menus. On one camera, enable either this or a PostBehaviour, not both.
class PostBehaviourTransparent : public PostBehaviour {
public:
    CLASS(PostBehaviourTransparent, PostBehaviour)
};

// Post-processes the camera's finished image. Several on one camera run in the order of its components.
class ImageStep : public Component {
public:
    virtual void OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) = 0;
    CLASS(ImageStep, Component)
};
}
