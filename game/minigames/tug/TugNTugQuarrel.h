#pragma once
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleList.h"
#include "TugNTug.h"

class GenericPlayerSpeechBubble;
class TugNTugPlayer;

// On the body of a shared object: the rope creaks and its two players shout at each other when both pull and nothing is there to be hit.
class TugNTugQuarrel : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    struct Shouter {
        Ref<TugNTugPlayer> player;
        Ref<GenericPlayerSpeechBubble> bubble;
    };
    void OnDisputed(const TugNTugCoopDisputedStart& event);
    void Clash() const;
    bool IsBusy() const;
    Routine QuarrelCR();
    void Shout(Shouter& shouter);

    AudioList::Sounds m_Creak = AudioList::Sounds::NONE;
    ParticleList::ParticleSystems m_Cloud = ParticleList::ParticleSystems::NONE;
    Ref<Transform> m_CloudPlace;
    Ref<SceneObject> m_Bubble; // none: nobody shouts
    float m_Rest = 6;          // seconds without shouts at least
    float m_Apart = 0;         // metres that bubbles are further apart than heads: what is between them stays free

    std::array<Shouter, 2> m_Shouters;
    double m_PeaceUntil = 0; // game time

    CLASS(TugNTugQuarrel, BRGameObject, m_Creak, m_Cloud, m_CloudPlace, m_Bubble, m_Rest, m_Apart)
};
