#pragma once
#include "engine/animation/StateBehaviour.h"
#include "engine/render/Post.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

// Small movements and changing looks. Each works by itself, on the object on which a level puts it.

// Fades in and out.
class AnimateAlpha : public BRGameObject {
public:
    void OnFrame() override;

private:
    Vector2 AlphaSpan{0, 1};
    float AnimationSpeed = 1; // a second

    CLASS(AnimateAlpha, BRGameObject, AlphaSpan, AnimationSpeed)
};

// Goes through all colours.
class HueColorCycle : public BRMonoBehaviour {
public:
    void OnFrame() override;

private:
    float m_CycleRate = 1; // rounds a second

    CLASS(HueColorCycle, BRMonoBehaviour, m_CycleRate)
};

// Slides its texture.
class ScrollUV : public Component {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    Vector2 scrollRate{0}; // widths and heights a second

    CLASS(ScrollUV, Component, scrollRate)
};

// Gleams now and then, so that it looks worth taking.
class pickup_zing : public Component {
public:
    void OnFirstFrame() override { Wait(Time::game); }
    void OnFrame() override;

private:
    void Wait(double lastZing);

    Vector2 m_ZingInterval{0, 2}; // seconds between them
    float m_ZingDuration = 1;

    double m_NextZing = 0; // game time

    CLASS(pickup_zing, Component, m_ZingInterval, m_ZingDuration)
};

// The glow around a meteor: the faster, the livelier.
class PRT_Dir_MeteorCorona : public BRGameObject {
public:
    void SetSpeed(float speed); // 0 … 1

private:
    Ref<MeshRenderer> m_Renderer;

    CLASS(PRT_Dir_MeteorCorona, BRGameObject, m_Renderer)
};

// The camera's finished picture, once more through a material.
class CustomPost : public ImageStep {
public:
    void OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;

private:
    Ref<Material> customPost;
    CLASS(CustomPost, ImageStep, customPost)
};

// Swings to and fro.
class OscillateOnAxis : public BRMonoBehaviour {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    float m_Period = 1; // times a second
    float m_Magnitude = 1;
    Vector3 m_Axis{1, 0, 0};
    bool b_Additive = false; // on top of its other movements
    bool m_StartWithRandomAngle = true;

    Vector3 m_StartPosition, m_LastOffset{0};
    float m_Angle = 0; // radians

    CLASS(OscillateOnAxis, BRMonoBehaviour, m_Period, m_Magnitude, m_Axis, b_Additive, m_StartWithRandomAngle)
};

// Turns and takes along what stands on it.
class RotateWithPhysics : public BRGameObject {
public:
    void OnFrame() override;

private:
    Vector3 m_RotationSpeedEuler{0}; // degrees a frame

    Vector3 m_Angles{0};

    CLASS(RotateWithPhysics, BRGameObject, m_RotationSpeedEuler)
};

// In controllers: tells the animator that a state has begun or ended.
class ParameterChanges : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo&, int) override { SetParameter(animator, OnEnterParameter); }
    void OnStateExit(Animator& animator, const StateInfo&, int) override { SetParameter(animator, OnExitParameter); }

private:
    static void SetParameter(Animator& animator, const std::string& name);

    std::string OnEnterParameter, OnExitParameter; // triggers and flags
    CLASS(ParameterChanges, StateBehaviour, OnEnterParameter, OnExitParameter)
};

// Writes into a character's meshes how high each point is, from its feet to the top of its head, for shaders that ask.
class CharacterMapper : public Component {
public:
    void OnFirstFrame() override;

    CLASS(CharacterMapper, Component)
};
