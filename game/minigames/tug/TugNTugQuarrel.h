#pragma once
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleList.h"
#include "TugNTug.h"

class GenericPlayerSpeechBubble;
class TugNTugPlayer;

// Component for the body of a shared object: the rope creaks and both players shout at each other if both pull while no ball is near.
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
    bool IsBallNear() const;
    Routine QuarrelCR();
    void Shout(Shouter& shouter);

    AudioList::Sounds m_Creak = AudioList::Sounds::NONE;
    ParticleList::ParticleSystems m_Cloud = ParticleList::ParticleSystems::NONE;
    Ref<Transform> m_CloudPlace;
    Ref<SceneObject> m_Bubble; // null: players don't shout
    float m_Rest = 6;          // seconds: shortest time from one quarrel to the next
    float m_Apart = 0;         // metres by which each bubble is further out than its player's head, to keep the space between them free

    std::array<Shouter, 2> m_Shouters;
    double m_PeaceUntil = 0; // game time

    CLASS(TugNTugQuarrel, BRGameObject, m_Creak, m_Cloud, m_CloudPlace, m_Bubble, m_Rest, m_Apart)
};
