#include "FaceShower.h"
#include "Camera.h"

namespace engine {
REGISTER(FaceShower)

void FaceShower::OnAfterFrame()
{
    const Ref<Bones> bones = object->Get<Bones>();
    const Ref<Transform> head = bones ? bones->Find("head") : Ref<Transform>();
    const Ref<Camera> camera = Camera::Main();
    if (!head || !camera)
        return;
    const Quaternion seen = neck ? turned * neck->Rotation() * head->LocalRotation() : head->Rotation();
    const Vector3 way = glm::inverse(seen) * (camera->transform().Position() - head->Position());
    const float aside = std::atan2(way.x, way.z) * 180 / Pi, above = std::asin(Normalize(way).y) * 180 / Pi;
    // Who runs away looks ahead: turning over the one shoulder would jump to the other.
    const float strength = Clamp01((170 - std::abs(aside)) / 50);
    const Quaternion turn = Euler(-std::clamp(above, -downwards, upwards) * strength, std::clamp(aside, -sideways, sideways) * strength, 0);
    head->SetLocalRotation(head->LocalRotation() * turn);
}
}
