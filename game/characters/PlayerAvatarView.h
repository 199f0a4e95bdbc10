#pragma once
#include "AvatarInfo.h"
#include "engine/animation/Animator.h"
#include "engine/render/Renderer.h"

// On the top of every ape that players see: its animated body, with all that belongs to it.
class PlayerAvatarView : public BRGameObject {
public:
    Ref<::AvatarInfo> AvatarInfo; // the colours that it shows
    Ref<::Animator> Animator() const { return m_animator; }
    void SetAnimationController(Ref<AnimatorController> controller);
    Ref<Transform> HangTransform() const;      // by which it hangs: the left lower arm, unless the file says otherwise
    std::optional<Rect> FaceInPicture() const; // in parts of the picture, from its lower left corner; none: nobody sees it
    std::optional<Rect> BodyInPicture() const; // head and belly, whichever is above
    float ShowsFaceTo(Vector3 eye) const;      // −1: its back … 1
    Vector3 Hip() const;
    float LowestOfHead() const, HighestOfHead() const; // their heights

    bool RenderersEnabled() const { return m_RenderersEnabled; }
    void EnableAllRenderers(bool enable); // what it wears too
    void SetColorAllRenderers(Color color);
    Vector3 Aside{0};   // metres from its body to where its picture is drawn
    float HeadSize = 1; // beside its body: potions make it larger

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
