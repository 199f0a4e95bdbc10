#pragma once
#include "Long.h"

class LongPlayer;

// On the players: the wider the picture, the larger apes are seen in it, and on the ground they make room for each other. So one sees from
// the sofa who is where. Only their pictures change.
class LongCloseUp : public InLevel<BRGameObject, ILongSceneContextInjector> {
public:
    static constexpr int order = CharactersAreShown;

    void OnAfterFrame() override;

private:
    struct Ape {
        Ref<LongPlayer> player;
        float from, place; // metres along the track: where it is, and where it is seen
        float height, depth;
    };
    void MakeRoom(std::vector<Ape>& apes, float size) const;
    void KeepInPicture(std::vector<Ape>& apes, float size) const;

    float m_AsMade = 9, m_Largest = 1.7f; // metres in the picture where they have their own size; times that
    float m_Apart = 1.5f;                 // metres between two, at their own size
    float m_Widest = 3.4f;                // … of track for one who turns over on the ground, likewise

    CLASS(LongCloseUp, BRGameObject, m_AsMade, m_Largest, m_Apart, m_Widest)
};
