#pragma once
#include "game/characters/PlayerAvatarView.h"
#include "game/fx/ParticleHelper.h"
#include "WrapServerSceneContext.h"

class ServerPlayer;

// An ape that invites more players: it pops up behind the couch in a colour that is still free, and vanishes when a player gets that
// colour.
class WrapDummyGubbo : public InLevel<BRGameObject, IWrapSceneContextInjector> {
public:
    void SpawnGubbo() { StartRoutine(PopUpCR()); }
    bool CanSpawn(); // the game waits for players, and there is room for more

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDestroy() override;

private:
    Routine PopUpCR();
    void OnPlayerAdded(Ref<ServerPlayer>) { m_ShouldCheckPlayers = true; }
    void Appear();
    void Vanish();
    bool IsTaken(const Ref<AvatarInfo>& avatar);   // whether a player has this avatar
    bool IsHiddenByPlayer(const Transform& place); // whether a player on the couch hides this position

    Ref<Animator> m_Animator;
    ValueCurve m_CooldownsPerPlayerCount; // seconds until it appears, by the number of players
    Ref<Transform> m_PossiblePositionsRoot;
    Ref<SceneObject> m_Gubbo;
    Ref<PlayerAvatarView> m_AvatarView;
    std::vector<Ref<AvatarInfo>> m_PossibleAvatars;
    Ref<Transform> m_RididIpine; // position of the effect with which the ape vanishes
    ParticleList::ParticleSystems m_Poof = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_DESTROYGENERIC;
    std::vector<int> m_PopupTriggers{1, 2, 3, 4, 5};

    Ref<AvatarInfo> m_Shown;
    bool m_ShouldCheckPlayers = false; // a player was added since the last check

    CLASS(WrapDummyGubbo, BRGameObject, m_Animator, m_CooldownsPerPlayerCount, m_PossiblePositionsRoot, m_Gubbo, m_AvatarView,
          m_PossibleAvatars, m_RididIpine, m_Poof, m_PopupTriggers)
};

// The orangutan, which looks into the room every few seconds while the game waits for players.
class WrapOrangutan : public BRGameObject {
public:
    void ShowLater();
    void Hide(); // it does not come back by itself
    void SetMeshesEnabled(bool enabled);

    void OnEnable() override;

private:
    Routine PopIn();

    Ref<Animator> m_Animator;
    Vector2 m_ShowDelay{5, 10}; // seconds, shortest and longest
    std::vector<std::string> m_PopupTriggers{"PopIn_1", "PopIn_2"};

    RoutineHandle m_PopInCR;
    bool m_CanSpawn = false;

    CLASS(WrapOrangutan, BRGameObject, m_Animator, m_ShowDelay, m_PopupTriggers)
};
