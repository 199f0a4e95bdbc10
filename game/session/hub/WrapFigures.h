#pragma once
#include "game/characters/PlayerAvatarView.h"
#include "game/fx/ParticleHelper.h"
#include "WrapServerSceneContext.h"

class ServerPlayer;

// Pops up behind the couch in the colours of somebody who is still missing, to invite them. Vanishes when they come.
class WrapDummyGubbo : public InLevel<BRGameObject, IWrapSceneContextInjector> {
public:
    void SpawnGubbo() { StartRoutine(PopUpCR()); }
    bool CanSpawn(); // somebody is missing, and is waited for

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDestroy() override;

private:
    Routine PopUpCR();
    void OnPlayerAdded(Ref<ServerPlayer>) { m_ShouldCheckPlayers = true; }
    void Appear();
    void Vanish();
    bool IsWorn(const Ref<AvatarInfo>& avatar); // by a player
    bool IsHidden(const Transform& place);      // by somebody on the couch

    Ref<Animator> m_Animator;
    ValueCurve m_CooldownsPerPlayerCount; // seconds until it comes, by the number of players
    Ref<Transform> m_PossiblePositionsRoot;
    Ref<SceneObject> m_Gubbo;
    Ref<PlayerAvatarView> m_AvatarView;
    std::vector<Ref<AvatarInfo>> m_PossibleAvatars;
    Ref<Transform> m_RididIpine; // where it vanishes
    ParticleList::ParticleSystems m_Poof = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_DESTROYGENERIC;
    std::vector<int> m_PopupTriggers{1, 2, 3, 4, 5};

    Ref<AvatarInfo> m_Shown;
    bool m_ShouldCheckPlayers = false; // somebody came since it looked

    CLASS(WrapDummyGubbo, BRGameObject, m_Animator, m_CooldownsPerPlayerCount, m_PossiblePositionsRoot, m_Gubbo, m_AvatarView,
          m_PossibleAvatars, m_RididIpine, m_Poof, m_PopupTriggers)
};

// The orangutan looks into the room every few seconds while players are awaited.
class WrapOrangutan : public BRGameObject {
public:
    void ShowLater();
    void Hide(); // it does not come back
    void SetMeshesEnabled(bool enabled);

    void OnEnable() override;

private:
    Routine PopIn();

    Ref<Animator> m_Animator;
    Vector2 m_ShowDelay{5, 10}; // seconds, from and to
    std::vector<std::string> m_PopupTriggers{"PopIn_1", "PopIn_2"};

    RoutineHandle m_PopInCR;
    bool m_CanSpawn = false;

    CLASS(WrapOrangutan, BRGameObject, m_Animator, m_ShowDelay, m_PopupTriggers)
};
