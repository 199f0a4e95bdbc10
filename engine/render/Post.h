#pragma once
#include "engine/data/Registry.h"
#include "Texture.h"

namespace engine {
enum class KernelSize { Small, Medium, Large, VeryLarge };

// Only what is as far away as the focus is sharp. Focal length in millimetres.
struct DepthOfField {
    float focusDistance = 10, aperture = 5.6f, focalLength = 50;
    bool useCameraFieldOfView = false;          // the focal length follows from the camera's angle
    KernelSize kernelSize = KernelSize::Medium; // how far the blur reaches at most

    float Strength(float tangent) const; // the blur's radius is this · |z − focus| / z, in picture heights; tangent: of half the angle
    float Largest() const;
    RECORD(focusDistance, aperture, focalLength, useCameraFieldOfView, kernelSize)
};

class PostProfile : public Asset {
public:
    bool isActive = true;
    DepthOfField depthOfField;
    CLASS(PostProfile, Asset, isActive, depthOfField)
};

// Blurs what is out of focus, before transparent things are drawn: confetti in front of a far wall stays sharp.
class PostBehaviour : public Component {
public:
    Ref<PostProfile> profile;
    CLASS(PostBehaviour, Component, profile)
};

// Blurs transparent things too: for the whole picture behind menus. Only one of the two is switched on.
class PostBehaviourTransparent : public PostBehaviour {
public:
    CLASS(PostBehaviourTransparent, PostBehaviour)
};

// Changes the camera's finished picture. Several on one camera follow each other in the order of its components.
class ImageStep : public Component {
public:
    virtual void OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) = 0;
    CLASS(ImageStep, Component)
};
}
