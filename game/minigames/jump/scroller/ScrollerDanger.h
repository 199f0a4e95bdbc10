#pragma once
#include "Scroller.h"

class ScrollerPlayer;

// Where players caught by the flood return: beside a plank that others have already reached.
class ScrollerRespawnPoint : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void RespawnPlayer(ScrollerPlayer& player);
    float Height() const { return m_SpawningPoint->Position().y; }

    void OnFirstFrame() override { ShowFlag(nullptr); }
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    struct Arrival {
        float ahead = 0;         // metres in front of the point
        double time = -Infinity; // game time
    };
    // Shows the flag in the colour of the player who is here or returns here, so that players find their apes again. Null hides the flag.
    void ShowFlag(const ScrollerPlayer* player) const;
    Arrival NextArrival(double soonest) const;

    Ref<Transform> m_SpawningPoint; // players arrive here, and run in the direction that it faces: left or right

    Arrival m_Last; // of the last player who was sent here

    CLASS(ScrollerRespawnPoint, BRGameObject, m_SpawningPoint)
};

// A trigger that opens all respawn points among its children when the first player enters it.
class ScrollerRespawner : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;

private:
    bool m_Active = true;

    CLASS(ScrollerRespawner, BRGameObject)
};

// The flood. It rises slowly, and never stays out of view. Players whom it touches are carried up to the highest respawn point that a
// player has reached.
class ScrollerDangerManager : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void UpdateRespawningPoint(Ref<ScrollerRespawnPoint> point); // one more player may return there
    float Surface() const { return transform().Position().y; }
    void OnPhysicsStep() override;
    void OnTriggerStay(Collider& other) override;

private:
    float HighestSurface() const;
    Ref<ScrollerRespawnPoint> TakePoint();
    void ForgetFlooded();
    bool IsDry(const Ref<ScrollerRespawnPoint>& point) const;

    void WatchLowest();
    float HeightOfEyes(float behind) const;
    void Snap(const ScrollerPlayer& player);
    void TakeBanana(const ScrollerPlayer& player);

    Ref<Transform> m_Monster;      // the flood's eyes, which look at the lowest player
    Ref<SceneObject> m_LostBanana; // shows the point that a caught player loses: a banana that jumps out of the player's hands
    float m_BelowView = 4.4f;      // metres below the centre of the view; the flood does not fall back farther

    float m_Waits = 5;                                              // seconds until it rises by itself
    std::vector<Ref<ScrollerRespawnPoint>> m_RespawnPointsMagazine; // lowest first, with one entry per player who may return there

    CLASS(ScrollerDangerManager, BRGameObject, m_Monster, m_LostBanana, m_BelowView)
};

// The top of the tower. The first player who touches it ends the game.
class ScrollerFinish : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(ScrollerFinish, BRGameObject)
};
