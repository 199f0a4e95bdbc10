#pragma once
#include "Long.h"

class LongPlayer;

// Shows players on the sofa where each ape is: the wider the camera's view, the larger apes are drawn, and apes at a similar height make
// room for each other. Only their visuals change. Belongs on the object of the player manager.
class LongCloseUp : public InLevel<BRGameObject, ILongSceneContextInjector> {
public:
    static constexpr int order = CharactersAreShown;

    void OnAfterFrame() override;

private:
    struct Ape {
        Ref<LongPlayer> player;
        float from, place; // metres along the track: its real position, and where it is drawn
        float height, depth;
    };
    void MakeRoom(std::vector<Ape>& apes, float size) const;
    void KeepInView(std::vector<Ape>& apes, float size) const;

    float m_HeightAtNormalSize = 9, m_Largest = 1.7f; // metres in view at which apes have their normal size; the largest scale
    float m_Apart = 1.5f;                             // metres between two apes, at normal size
    float m_Widest = 3.4f;                            // metres of track that an ape rolling over needs, at normal size

    CLASS(LongCloseUp, BRGameObject, m_HeightAtNormalSize, m_Largest, m_Apart, m_Widest)
};
