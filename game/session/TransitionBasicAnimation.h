#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "game/foundation/BRMonoBehaviour.h"

// An animated cover with its own camera. The caller decides what happens behind it.
class TransitionBasicAnimation : public BRGameObject {
public:
    Routine StartTransition(); // ends when the screen is covered
    Routine EndTransition();
    void Reset(); // removes the cover immediately

    void OnCreate() override;

private:
    Ref<Camera> m_TransitionCamera;
    Ref<SceneObject> m_TransitionObject;
    Ref<Animator> m_TransitionAnimator;
    std::string m_CoverStateName, m_EndStateName; // animator states: screen covered, cover gone

    int m_CoverStateHash = 0, m_IdleStateHash = 0;

    CLASS(TransitionBasicAnimation, BRGameObject, m_TransitionCamera, m_TransitionObject, m_TransitionAnimator, m_CoverStateName,
          m_EndStateName)
};
