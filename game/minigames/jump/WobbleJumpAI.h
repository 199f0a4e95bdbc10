#pragma once
#include "game/framework/computer/InterestAI.h"
#include "WobbleJumpPlayer.h"

class AISpeechUI;

// Waits until the sway points it at what it wants, as well as it can, and leaps.
class WobbleJumpAI : public InterestAI {
protected:
    Ref<WobbleJumpPlayer> Jumper() const { return Player.As<WobbleJumpPlayer>(); }

    void InitializeAI() override;
    void OnUpdateActionButtonState() override;
    Vector3 Aim() const override { return Jumper()->GetShootDirection(); }
    bool ShouldWait(float waited) override;
    Routine HoldButton() override;

    // What its games change
    virtual void ShowEmotion() {}                            // in its speech bubble, each frame
    virtual bool ShouldWaitForDirection();                   // as long as its patience lasts
    virtual bool SuperExtraWaitCondition() { return false; } // however long it has waited
    virtual bool ShouldExtraJump() { return false; }         // in the air, wherever its interest is
    virtual bool NothingToAvoidForExtraJump() { return true; }

    Ref<AISpeechUI> m_SpeechBubble; // none: it does not speak
    Ref<Transform> m_LastAvoid;     // what came at it when it last looked

private:
    float ImpulseTo(const Transform& target) const;
    bool AvoidMovingObstacle();

    Ref<SceneObject> m_SpeechBubbleTemplate;

    CLASS(WobbleJumpAI, InterestAI, m_SpeechBubbleTemplate)
};
