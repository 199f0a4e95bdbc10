#include "PoseRestorers.h"

REGISTER(RagJointRestore)
REGISTER(TransformRestorer, CacheHierrarchy, RestoreHierrarchy, RestoreHierrarchyTest)

void RagJointRestore::OnCreate()
{
    for (const Ref<RigidBody>& body : object->AllInChildren<RigidBody>(true))
        if (body->object != object) {
            m_RigidBodies.push_back(body);
            m_Positions.push_back(body->transform().LocalPosition());
        }
}

void RagJointRestore::OnAfterFrame()
{
    for (size_t i = 0; i < m_RigidBodies.size(); ++i)
        if (m_RigidBodies[i])
            m_RigidBodies[i]->transform().SetLocalPosition(m_Positions[i]);
}

void TransformRestorer::OnCreate()
{
    BRGameObject::OnCreate();
    CacheHierrarchy();
}

void TransformRestorer::CacheHierrarchy()
{
    m_RootTransformWhenCached = WorldTransformValues(transform());
    m_CachedTransfromValues.clear();
    object->Walk(true, [&](SceneObject& at) {
        if (&at != object)
            m_CachedTransfromValues.push_back({&at.transform(), WorldTransformValues(at.transform()), at.Get<RigidBody>()});
        return true;
    });
}

void TransformRestorer::RestoreHierrarchy(bool tryResetPhysics)
{
    const TransformValues now = WorldTransformValues(transform());
    SetFromWorldTransformValues(transform(), m_RootTransformWhenCached);
    for (const TransformCache& cached : m_CachedTransfromValues) {
        if (!cached.Transform)
            continue; // destroyed meanwhile
        SetFromWorldTransformValues(*cached.Transform, cached.Values);
        if (!tryResetPhysics || !cached.Body)
            continue;
        cached.Body->Stop();
        if (SceneObject& part = *cached.Transform->object; part.OwnActive()) {
            part.SetActive(false); // restarts its joints from the current pose
            part.SetActive(true);
        }
    }
    SetFromWorldTransformValues(transform(), now);
}
