#pragma once
#include "game/minigames/launch/GolfShootingPlayer.h"
#include "Long.h"

class LongPlayer;

// Lets the apes fly, all at once or one after the other, and ranks them when the last one has come to rest.
class LongPlayerManager : public InLevel<GolfShootingPlayerManager, ILongSceneContextInjector> {
public:
    void StartRound();
    void RoundReset();
    void EndAiming(); // stops the countdown for players that still aim
    void OnPlayerLanded(LongPlayer& player);

    std::vector<Ref<LongPlayer>> GetPlayersByDistance() const;          // the farthest first
    std::vector<Ref<LongPlayer>> GetPlayerByDistanceStaticLast() const; // the same, but apes that have landed come last

    void OnCreate() override;

protected:
    void OnPlayersInitialized() override;
    void SpawnPlayerToPosition(const std::string& guid) override;

private:
    bool AllAtOnce() const { return longSceneContext->SpecificRules()->ShootAllPlayersOnSameTime; }
    void OnPlayerIsWaitingForShoot(const GolfShootingPlayer::PlayerIsWaitingForShoot& event);
    void BeginAiming(), HurryUp();
    int LastSeconds() const;
    void SetAllPlayersToWaiting();
    void NextPlayerOnTurn();
    Routine FinishCurrentRoundDelay();
    void LineUp(const std::vector<Ref<LongPlayer>>& ranking) const;
    float MedalDuration() const;
    Ref<SceneObject> ShowMedal(const LongPlayer& player, int place) const; // the caller destroys it
    void AwardPlace(LongPlayer& player, int place) const;                  // the reaction and the points
    AudioClipHandle AnnouncePlace(int place) const;                        // returns the clip that must finish first, if any

    Ref<SceneObject> m_TrackMetres; // hidden while the apes stand in a row, because they landed elsewhere; null: the track has none

    std::vector<Ref<LongPlayer>> m_PlayerTurnOrder; // players that have not flown yet
    int m_RoundsPlayed = 0;
    double m_AimsSince = 0; // game time
    RoutineHandle m_HurryUp;

    CLASS(LongPlayerManager, GolfShootingPlayerManager, m_TrackMetres)
};
