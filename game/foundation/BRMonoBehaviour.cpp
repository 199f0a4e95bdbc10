#include "BRMonoBehaviour.h"
#include "engine/data/Mesh.h"
#include "engine/render/Renderer.h"

REGISTER(BRMonoBehaviour)
REGISTER(BRGameObject)
REGISTER(CoroutineExecutor)

void BRMonoBehaviour::CacheEventListener(std::type_index event, const CallbackKey& listener)
{
    m_CachedEventListeners.emplace_back(event, listener);
}

void BRMonoBehaviour::ClearListeners()
{
    for (const auto& [event, listener] : std::exchange(m_CachedEventListeners, {}))
        BREvents::RemoveListener(event, listener);
}

void BRMonoBehaviour::OnDestroy()
{
    ClearListeners();
    CleanupInstancedMaterials();
}

static bool IsOwnCopy(const Ref<Asset>& asset) { return asset && asset->name.ends_with("(Instance)"); }

void BRMonoBehaviour::CleanupInstancedMaterials()
{
    const auto renderer = object->Get<Renderer>();
    if (!renderer)
        return;
    for (size_t i = 0; i < renderer->MaterialCount(); ++i)
        if (const Ref<Material> material = renderer->MaterialToDraw(i); IsOwnCopy(material)) {
            material->mainTexture = nullptr;
            Destroy(material);
        }
    if (const auto drawn = renderer.As<MeshRenderer>(); drawn && IsOwnCopy(drawn->mesh)) {
        Destroy(drawn->mesh);
        drawn->mesh = nullptr;
    }
}

void BRMonoBehaviour::CleanUpBRMonoBehaviours(SceneObject& top)
{
    const auto isDestroyedWithTop = [&](const SceneObject* at) {
        while (at != &top && !at->outlivesParent)
            at = at->Parent();
        return at == &top;
    };
    for (const Ref<BRMonoBehaviour>& behaviour : top.AllInChildren<BRMonoBehaviour>(true))
        if (behaviour && isDestroyedWithTop(behaviour->object))
            behaviour->OnDestroy();
}

Ref<RigidBody> BRGameObject::cachedRigidbody() const
{
    if (!m_CachedRigidbody)
        m_CachedRigidbody = object->Get<RigidBody>();
    return m_CachedRigidbody;
}
