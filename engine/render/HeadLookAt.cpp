#include "HeadLookAt.h"
#include "Camera.h"

namespace engine {
REGISTER(HeadLookAt)

// A character that runs away from the camera looks ahead. Otherwise its head would jump from one shoulder to the other.
static float Strength(float aside) { return Clamp01((170 - std::abs(aside)) / 50); }

void HeadLookAt::OnAfterFrame()
{
    const Ref<Bones> bones = object->Get<Bones>();
    const Ref<Transform> head = bones ? bones->Find("head") : Ref<Transform>();
    const Ref<Camera> camera = Camera::Main();
    if (!head || !camera)
        return;
    if (const Ref<Transform> hips = trunk > 0 ? bones->Find("pelvis") : Ref<Transform>()) {
        const Vector3 way = glm::inverse(transform().Rotation()) * (camera->transform().Position() - hips->Position());
        const float aside = std::atan2(way.x, way.z) * 180 / Pi;
        hips->SetLocalRotation(Euler(0, std::clamp(aside, -trunk, trunk) * Strength(aside), 0) * hips->LocalRotation());
    }
    const Quaternion seen = neck ? turned * neck->Rotation() * head->LocalRotation() : head->Rotation();
    const Vector3 way = glm::inverse(seen) * (camera->transform().Position() - head->Position());
    const float aside = std::atan2(way.x, way.z) * 180 / Pi, above = std::asin(Normalize(way).y) * 180 / Pi;
    const float strength = Strength(aside);
    const Quaternion turn = Euler(-std::clamp(above, -downwards, upwards) * strength, std::clamp(aside, -sideways, sideways) * strength, 0);
    const Vector3 up = glm::inverse(seen * turn) * Up;
    const float leans = std::atan2(-up.x, up.y) * 180 / Pi;
    const Quaternion tilted = AngleAxis(std::clamp(leans, -tilt, tilt) * Strength(leans), Forward);
    // The head tilts about its middle, not about the neck, so that it stays where its collider is. Metres from the neck.
    constexpr Vector3 middle{0, .2f, 0};
    head->SetLocalPosition(head->LocalPosition() + head->LocalRotation() * turn * (middle - tilted * middle));
    head->SetLocalRotation(head->LocalRotation() * turn * tilted);
}
}
