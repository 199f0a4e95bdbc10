#pragma once
#include "AvatarInfo.h"
#include "engine/animation/Animator.h"
#include "engine/render/Renderer.h"

// Component of the root object of every visible ape, which contains its animated body and everything that belongs to it.
class PlayerAvatarView : public BRGameObject {
public:
    Ref<::AvatarInfo> AvatarInfo; // the colours that it shows
    Ref<::Animator> Animator() const { return m_animator; }
    void SetAnimationController(Ref<AnimatorController> controller);
    Ref<Transform> HangTransform() const;      // the bone by which it hangs: the left lower arm, unless set in the file
    std::optional<Rect> FaceInPicture() const; // 0 … 1 from the lower left of the screen; empty: not visible
    std::optional<Rect> BodyInPicture() const; // encloses head and belly
    float ShowsFaceTo(Vector3 eye) const;      // −1: shows its back … 1: shows its face
    Vector3 Hip() const;
    float LowestOfHead() const, HighestOfHead() const; // world heights, in metres

    bool RenderersEnabled() const { return m_RenderersEnabled; }
    void EnableAllRenderers(bool enable); // including what it wears
    void SetColorAllRenderers(Color color);
    Vector3 DrawOffset{0}; // metres from its body to where it is drawn
    float HeadSize = 1;    // relative to its body; potions enlarge it

    void OnFirstFrame() override;

private:
    Ref<Transform> Head() const;
    float ScaleOfHead() const { return transform().WorldScale().y * HeadSize; }
    Vector3 MiddleOfHead() const;
    std::optional<Rect> BallInPicture(Vector3 middle, float radius) const;

    Ref<::Animator> m_animator;
    mutable Ref<Transform> m_hangTransform, m_Head, m_Hip;

    bool m_RenderersEnabled = true;

    CLASS(PlayerAvatarView, BRGameObject, m_animator, m_hangTransform)
};
