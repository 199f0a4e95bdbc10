#include "Projector.h"
#include <glm/gtc/matrix_transform.hpp>

namespace engine {
REGISTER(Projector)

void Projector::OnCreate()
{
    if (texture)
        material()->Set("_ShadowTex", texture);
}

Ref<Material> Projector::ModelMaterial(size_t) const
{
    static const Ref<Material> plain = New<Material>(Shader::Load("projector"));
    return plain;
}

Matrix4 Projector::ToPicture() const
{
    const float width = 2 * std::max(orthographicSize, 1e-4f), depth = std::max(farClip - nearClip, 1e-4f);
    const Matrix4 toHere = glm::translate(glm::mat4_cast(glm::conjugate(transform().Rotation())), -transform().Position());
    const Matrix4 toOne = glm::scale(Matrix4(1), Vector3(1 / width, 1 / width, 1 / depth));
    return glm::translate(toOne, Vector3(width / 2, width / 2, -nearClip)) * toHere;
}

Bounds Projector::WorldBounds() const
{
    const Quaternion turn = transform().Rotation();
    const Vector3 side = glm::abs(turn * Right) * orthographicSize, height = glm::abs(turn * Up) * orthographicSize;
    const Vector3 way = turn * Forward;
    return {transform().Position() + way * ((nearClip + farClip) / 2), side + height + glm::abs(way) * ((farClip - nearClip) / 2)};
}
}
