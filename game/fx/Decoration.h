#pragma once
#include "engine/animation/StateBehaviour.h"
#include "engine/render/Post.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

// Small movements and visual changes. Each component works by itself on the object to which a level adds it.

// Fades in and out.
class AnimateAlpha : public BRGameObject {
public:
    void OnFrame() override;

private:
    Vector2 AlphaSpan{0, 1};
    float AnimationSpeed = 1; // alpha per second

    CLASS(AnimateAlpha, BRGameObject, AlphaSpan, AnimationSpeed)
};

// Cycles through all hues.
class HueColorCycle : public BRMonoBehaviour {
public:
    void OnFrame() override;

private:
    float m_CycleRate = 1; // cycles per second

    CLASS(HueColorCycle, BRMonoBehaviour, m_CycleRate)
};

// Scrolls the object's texture.
class ScrollUV : public Component {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    Vector2 scrollRate{0}; // texture widths and heights per second

    CLASS(ScrollUV, Component, scrollRate)
};

// Makes a pickup gleam now and then, so that it looks worth taking.
class pickup_zing : public Component {
public:
    void OnFirstFrame() override { Wait(Time::game); }
    void OnFrame() override;

private:
    void Wait(double lastZing);

    Vector2 m_ZingInterval{0, 2}; // minimum and maximum seconds between two gleams
    float m_ZingDuration = 1;

    double m_NextZing = 0; // game time

    CLASS(pickup_zing, Component, m_ZingInterval, m_ZingDuration)
};

// The glow around a meteor, which is livelier at a higher speed.
class PRT_Dir_MeteorCorona : public BRGameObject {
public:
    void SetSpeed(float speed); // 0 … 1

private:
    Ref<MeshRenderer> m_Renderer;

    CLASS(PRT_Dir_MeteorCorona, BRGameObject, m_Renderer)
};

// Draws the camera's finished image through a material.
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
    float m_Period = 1; // swings per second: a frequency, despite its name
    float m_Magnitude = 1;
    Vector3 m_Axis{1, 0, 0};
    bool b_Additive = false; // adds the swing to the object's other movements
    bool m_StartWithRandomAngle = true;

    Vector3 m_StartPosition, m_LastOffset{0};
    float m_Angle = 0; // radians

    CLASS(OscillateOnAxis, BRMonoBehaviour, m_Period, m_Magnitude, m_Axis, b_Additive, m_StartWithRandomAngle)
};

// Rotates the object's body, which carries along whatever stands on it.
class RotateWithPhysics : public BRGameObject {
public:
    void OnFrame() override;

private:
    Vector3 m_RotationSpeedEuler{0}; // degrees per frame

    Vector3 m_Angles{0};

    CLASS(RotateWithPhysics, BRGameObject, m_RotationSpeedEuler)
};

// Used in animator controllers: sets one parameter when a state begins, and another one when it ends.
class ParameterChanges : public StateBehaviour {
public:
    void OnStateEnter(Animator& animator, const StateInfo&, int) override { SetParameter(animator, OnEnterParameter); }
    void OnStateExit(Animator& animator, const StateInfo&, int) override { SetParameter(animator, OnExitParameter); }

private:
    static void SetParameter(Animator& animator, const std::string& name);

    std::string OnEnterParameter, OnExitParameter; // names of triggers or flags
    CLASS(ParameterChanges, StateBehaviour, OnEnterParameter, OnExitParameter)
};

// Stores the height of each vertex in a character's meshes, for shaders: 0 at the feet, 1 at the top of the head.
class CharacterMapper : public Component {
public:
    void OnFirstFrame() override;

    CLASS(CharacterMapper, Component)
};
