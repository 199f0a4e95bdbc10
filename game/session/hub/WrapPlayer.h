#pragma once
#include "game/audio/AudioHelper.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/fx/AnimationEventTriggers.h"
#include "game/net/NetworkEvent.h"
#include "WrapServerSceneContext.h"

class AvatarItemAttacher;

// A player on the couch: drops onto its seat, hops when its owner presses, and comes in by its place when a session is celebrated.
class WrapPlayer : public InLevel<ServerPlayer, IWrapSceneContextInjector> {
public:
    enum class EPlayerState {
        CUSTOMIZATION = static_cast<int>(EState::HIGHEST) + 1, // its photo is taken, it chooses what to wear
        IDLE,                                                  // done: its button makes it hop
        RECYCLABLE                                             // its player has left; it waits for another of its colour
    };

    Routine EnterToScene(bool celebration, Ref<AvatarItemAttacher> attacher); // the trophy that it brings, or none
    Routine LiveOnTheCouchCR();                                               // until everybody leaves it
    void GiveSmallInpulseWithCooldown(float cooldown);                        // seconds since the last one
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
    void OnSomebodyChooses(const GubboControlEvent& event);
    void LookAt(const ServerPlayer& other);
    Routine CelebrateCR(Ref<AvatarItemAttacher> attacher);
    Routine ThrowTrophyCR(Ref<AvatarItemAttacher> trophy);
    void OnAnimationTrigger(const AnimationTriggerEvent& event);

    float m_TrophyThrowForce = 5; // newton seconds
    Ref<SceneObject> m_Glory;     // behind whoever has won

    AudioClipHandle m_CheerSound;
    double m_LastImpulseTime = 0;            // game time
    double m_LastGlance = 0, m_LastNews = 0; // game time; news: its player or somebody at the menu did something
    Ref<AvatarItemAttacher> m_Trophy;

    CLASS(WrapPlayer, ServerPlayer, m_TrophyThrowForce, m_Glory)
};
