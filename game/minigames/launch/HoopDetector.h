#pragma once
#include "engine/physics/Colliders.h"
#include "game/framework/level/SceneContext.h"

// Trigger inside a ring, with its up axis through the opening. Reports objects that pass through, upwards or downwards. Of a player, only
// the head counts.
class HoopDetector : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override { Inject(sceneContext, *object); }
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    virtual void OnPassedHoop(SceneObject& passedObject) = 0;

    LayerMask m_DetectedLayers;
    bool m_DownDirection = true, m_UpDirection = true; // which directions count

private:
    bool IsDetected(const SceneObject& other) const;
    float HeightOf(const Collider& other) const { return transform().ToLocalPoint(other.transform().Position()).y; }

    std::map<uint64_t, float> m_ObjectsEnterPoint; // local height at which an object came in, by its id

    CLASS(HoopDetector, BRGameObject, m_DetectedLayers, m_DownDirection, m_UpDirection)
};
