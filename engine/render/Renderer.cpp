#include "Renderer.h"
#include "Camera.h"
#include "engine/core/Core.h"
#include "engine/data/Bones.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "Visibility.h"

namespace engine {
REGISTER(Renderer)
REGISTER(MeshRenderer)
REGISTER(SkinnedMeshRenderer)

static std::vector<Renderer*> enabledRenderers; // in the order of enabling

std::span<Renderer* const> Visibility::Renderers() { return enabledRenderers; }

Renderer::~Renderer()
{
    for (const Ref<Material>& copy : m_Copies)
        Destroy(copy);
}

void Renderer::OnEnable() { enabledRenderers.push_back(this); }

void Renderer::OnDisable()
{
    std::erase(enabledRenderers, this);
    Visibility::SetVisible(*this, false);
}

// Tells all components of the renderer's object, even inactive ones: a renderer that is disabled also becomes invisible.
void Visibility::SetVisible(Renderer& renderer, bool isVisible)
{
    if (renderer.m_IsVisible == isVisible)
        return;
    renderer.m_IsVisible = isVisible;
    const std::span<Component* const> now = renderer.object->Components();
    std::vector<Ref<Component>> components(now.begin(), now.end()); // a copy, because hooks may add components
    for (const Ref<Component>& component : components)
        if (component && isVisible)
            Guard(component.Get(), "OnBecameVisible", [&] { component->OnBecameVisible(); });
        else if (component)
            Guard(component.Get(), "OnBecameInvisible", [&] { component->OnBecameInvisible(); });
}

void Visibility::Update()
{
    std::vector<View> views;
    for (const Ref<Camera>& camera : Camera::All())
        views.push_back(camera->CurrentView());
    std::vector<Ref<Renderer>> renderers(enabledRenderers.begin(), enabledRenderers.end()); // a copy, because hooks may disable renderers
    for (const Ref<Renderer>& renderer : renderers) {
        if (!renderer || !renderer->IsActiveAndEnabled())
            continue;
        const Bounds bounds = renderer->WorldBounds();
        const int layer = renderer->object->layer;
        SetVisible(*renderer,
                   std::any_of(views.begin(), views.end(), [&](const View& view) { return view.layers.Has(layer) && view.Sees(bounds); }));
    }
}

Bounds Renderer::WorldBounds() const { return {transform().Position(), Vector3(0)}; }

Ref<Material> Renderer::MaterialToDraw(size_t index) const
{
    if (index < m_Own.size() && m_Own[index])
        return m_Own[index];
    if (sharedMaterials.empty())
        return ModelMaterial(index);
    return sharedMaterials[std::min(index, sharedMaterials.size() - 1)];
}

Ref<Material> Renderer::SharedMaterial() const { return sharedMaterials.empty() ? ModelMaterial(0) : sharedMaterials[0]; }

Ref<Material> Renderer::OwnMaterial(size_t index)
{
    if (index >= m_Own.size())
        m_Own.resize(index + 1);
    if (!m_Own[index] || !m_Own[index]->IsCopy()) { // copy it, because it may be an asset that other renderers use too
        const Ref<Material> shared = m_Own[index]              ? m_Own[index]
                                     : sharedMaterials.empty() ? ModelMaterial(index)
                                                               : sharedMaterials[std::min(index, sharedMaterials.size() - 1)];
        if (!shared)
            return {};
        m_Own[index] = shared->MakeCopy();
        m_Own[index]->name = shared->name + " (Instance)";
        m_Copies.push_back(m_Own[index]);
    }
    return m_Own[index];
}

Ref<Material> Renderer::material() { return OwnMaterial(0); }

std::vector<Ref<Material>> Renderer::materials()
{
    std::vector<Ref<Material>> all;
    for (size_t i = 0; i < MaterialCount(); ++i)
        all.push_back(OwnMaterial(i));
    return all;
}

void Renderer::SetMaterials(std::vector<Ref<Material>> materials) { m_Own = std::move(materials); }

void Renderer::SetMaterial(Ref<Material> material)
{
    if (m_Own.empty())
        m_Own.resize(1);
    m_Own[0] = material;
}

// The axis-aligned box around a rotated one.
static Bounds Turned(const Bounds& local, const Matrix4& toWorld)
{
    const glm::mat3 turn(toWorld);
    const Vector3 extents = glm::abs(turn[0]) * local.extents.x + glm::abs(turn[1]) * local.extents.y + glm::abs(turn[2]) * local.extents.z;
    return {Vector3(toWorld * Vector4(local.center, 1)), extents};
}

Bounds MeshRenderer::WorldBounds() const
{
    Mesh* shown = mesh.Get();
    if (!shown)
        return Renderer::WorldBounds();
    if (m_BoundsOf != std::pair(shown->id, shown->version)) { // walking all vertices each frame would cost more than drawing them
        shown->Prepare();
        m_Bounds = shown->LocalBounds();
        m_BoundsOf = {shown->id, shown->version};
    }
    return Turned(m_Bounds, transform().ToWorld());
}

size_t MeshRenderer::MaterialCount() const
{
    return std::max<size_t>(sharedMaterials.size(), mesh ? std::max<size_t>(mesh->parts.size(), 1) : 0);
}

Ref<Material> MeshRenderer::ModelMaterial(size_t index) const
{
    if (!mesh || index >= mesh->parts.size())
        return {};
    if (m_OfModelFor.first != mesh->id || m_OfModelFor.second != colors || m_OfModel.size() != mesh->parts.size()) {
        m_OfModel.clear();
        for (const Mesh::Part& part : mesh->parts) {
            Ref<Material> material = colors.empty() ? Ref<Material>() : Resources::Load<Material>(part.material + " " + colors);
            m_OfModel.push_back(material ? material : Material::Named(part.material));
        }
        m_OfModelFor = {mesh->id, colors};
    }
    return m_OfModel[index];
}

Ref<Bones> SkinnedMeshRenderer::bones() const
{
    if (!m_Bones)
        m_Bones = object->InParents<Bones>(true);
    return m_Bones;
}

Bounds SkinnedMeshRenderer::WorldBounds() const
{
    constexpr float reach = 1.5f; // metres: covers arms, hats and whatever else is attached to a character
    const Ref<Bones> found = bones();
    const Ref<Transform> pelvis = found && !found->bones.empty() ? found->bones[0] : Ref<Transform>();
    return {pelvis ? pelvis->Position() : transform().Position(), Vector3(reach)};
}
}
