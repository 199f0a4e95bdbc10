#pragma once
#include "game/audio/AudioList.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// Makes the fur of players who touch it stand on end.
class FrightensPlayers : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

private:
    AudioList::Sounds m_Laugh = AudioList::Sounds::NONE;
    float m_RestTime = 1; // seconds before it frightens the same player again

    std::map<Ref<ServerPlayer>, double> m_FrightenedAt; // game time

    CLASS(FrightensPlayers, BRGameObject, m_Laugh, m_RestTime)
};
