#pragma once
#include "game/framework/computer/InterestAI.h"
#include "WobbleJumpPlayer.h"

class AISpeechUI;

// AI player for swayers. It waits until the ape leans towards its target, as precisely as its personality allows, and leaps.
class WobbleJumpAI : public InterestAI {
protected:
    Ref<WobbleJumpPlayer> Jumper() const { return Player.As<WobbleJumpPlayer>(); }

    void InitializeAI() override;
    void OnUpdateActionButtonState() override;
    Vector3 Aim() const override { return Jumper()->GetShootDirection(); }
    bool ShouldWait(float waited) override;
    Routine HoldButton() override;

    // Overridden by minigames
    virtual void ShowEmotion() {}          // updates its speech bubble, each frame
    virtual bool ShouldWaitForDirection(); // not called after Personality.ReactionSpeed seconds, or when a leap avoids an obstacle
    virtual bool SuperExtraWaitCondition() { return false; }   // true: waits, however long it has waited already
    virtual bool ShouldExtraJump() { return false; }           // true: presses in the air, wherever its target is
    virtual bool NothingToAvoidForExtraJump() { return true; } // false: does not press in the air

    Ref<AISpeechUI> m_SpeechBubble; // null: it does not speak
    Ref<Transform> m_LastAvoid;     // what was approaching when it last checked; may be null

private:
    float ImpulseTo(const Transform& target) const;
    bool AvoidMovingObstacle();

    Ref<SceneObject> m_SpeechBubbleTemplate;

    CLASS(WobbleJumpAI, InterestAI, m_SpeechBubbleTemplate)
};
