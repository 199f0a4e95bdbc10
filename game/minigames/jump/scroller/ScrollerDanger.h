#pragma once
#include "Scroller.h"

class ScrollerPlayer;

// Where somebody who was caught comes back: beside a plank that others have reached already.
class ScrollerRespawnPoint : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void RespawnPlayer(ScrollerPlayer& player);
    float Height() const { return m_SpawningPoint->Position().y; }

    void OnFirstFrame() override { ShowFlag(nullptr); }
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    struct Arrival {
        float ahead = 0;         // metres, of the point
        double time = -Infinity; // game time
    };
    // Of whoever is here or comes back to it, so that everybody finds themselves again; none: away.
    void ShowFlag(const ScrollerPlayer* player) const;
    Arrival NextArrival(double soonest) const;

    Ref<Transform> m_SpawningPoint; // they arrive there, and run on the way it faces: to the left or to the right

    Arrival m_Last; // of who was sent here

    CLASS(ScrollerRespawnPoint, BRGameObject, m_SpawningPoint)
};

// The first player in it opens all respawn points below it.
class ScrollerRespawner : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;

private:
    bool m_Active = true;

    CLASS(ScrollerRespawner, BRGameObject)
};

// The flood. It rises slowly, and never stays out of the picture; whoever it touches is carried up to the highest point that somebody has
// reached.
class ScrollerDangerManager : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void UpdateRespawningPoint(Ref<ScrollerRespawnPoint> point); // it counts once more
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

    Ref<Transform> m_Monster;      // its eyes: it looks at whoever is lowest
    Ref<SceneObject> m_LostBanana; // what being caught costs: it jumps out of the player's hands
    float m_BelowView = 4.4f;      // metres below the picture's middle: so far it may fall back

    float m_Waits = 5;                                              // seconds until it rises by itself
    std::vector<Ref<ScrollerRespawnPoint>> m_RespawnPointsMagazine; // each as often as somebody has left it, the lowest first

    CLASS(ScrollerDangerManager, BRGameObject, m_Monster, m_LostBanana, m_BelowView)
};

// The top: whoever touches it ends the game.
class ScrollerFinish : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(ScrollerFinish, BRGameObject)
};
