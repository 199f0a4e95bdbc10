#pragma once
#include "game/audio/AudioHelper.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/fx/AnimationEventTriggers.h"
#include "game/net/NetworkEvent.h"
#include "WrapServerSceneContext.h"

class AvatarItemAttacher;

// A player's ape on the couch. It drops onto its seat, hops when the player presses the button, and enters the celebration after a session.
class WrapPlayer : public InLevel<ServerPlayer, IWrapSceneContextInjector> {
public:
    enum class EPlayerState {
        CUSTOMIZATION = static_cast<int>(EState::HIGHEST) + 1, // the player takes a photo and chooses props
        IDLE,                                                  // customization is done; the player's button makes the ape hop
        RECYCLABLE                                             // its player has left; hidden until another player gets its colour
    };

    Routine EnterToScene(bool celebration, Ref<AvatarItemAttacher> attacher); // `attacher`: the trophy that the ape carries, or null
    Routine LiveOnTheCouchCR();                                               // gestures and glances, until its player leaves
    void GiveSmallInpulseWithCooldown(float cooldown);                        // `cooldown`: least seconds since the last impulse
    void DetachTrophy();
    void StopCheering();

    void OnPlayerInitialized() override;
    void OnPlayerButtonDownEvent(uint8_t) override;

    void OnCreate() override;
    void OnDestroy() override;

private:
    Routine OnCustomizationEnterCR(FSMState* from);
    Routine OnIdleEnterCR(FSMState* from);
    void OnRecyclableEnter(FSMState* from);
    void OnMenuInput(const GubboControlEvent& event);
    void LookAt(const ServerPlayer& other);
    Routine CelebrateCR(Ref<AvatarItemAttacher> attacher);
    Routine ThrowTrophyCR(Ref<AvatarItemAttacher> trophy);
    void OnAnimationTrigger(const AnimationTriggerEvent& event);

    float m_TrophyThrowForce = 5; // newton seconds
    Ref<SceneObject> m_Glory;     // shown behind the winner

    AudioClipHandle m_CheerSound;
    double m_LastImpulseTime = 0;             // game time
    double m_LastGlance = 0, m_LastInput = 0; // game time. `m_LastInput`: of this player's button, or of anybody in the menu
    Ref<AvatarItemAttacher> m_Trophy;

    CLASS(WrapPlayer, ServerPlayer, m_TrophyThrowForce, m_Glory)
};
