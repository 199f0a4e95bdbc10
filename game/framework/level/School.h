#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "game/net/NetworkEvent.h"
#include "GameplayEvents.h"
#include "SceneContext.h"

// What all schools share beside their game state: pupils, what they learn next, and a flag for each who is through.

// A pupil's ape, played by nobody while its phone is missing: `class TutWobblePlayer : public Pupil<WobbleJumpPlayer>`.
template<class Player>
class Pupil : public Player {
public:
    void ChangeToDefaultState() override
    {
        if (this->IsInTutorial() && this->playerData->IsAI)
            this->ChangeState(ServerPlayer::EState::AI_TUTORIAL);
        else if (this->playerData->IsDisconnected())
            this->ChangeToDisconnetedState();
        else
            Player::ChangeToDefaultState();
    }

    void OnPlayerAIToggled(const PlayerAIToggledEvent& event) override
    {
        if (event.Guid != this->Guid() || !this->IsInTutorial())
            return;
        using enum ServerPlayer::EState;
        if (event.Toggled && CanBeLeft())
            this->ChangeToDisconnetedState();
        else if (!event.Toggled && (this->IsInState(DISCONNECTED_IN_TUTORIAL) || this->IsInState(AI_TUTORIAL))) // else it still flies
            ChangeToDefaultState();
    }

protected:
    virtual bool CanBeLeft() const = 0; // at this moment: else it finishes what it does
};

// When all have held once, the television explains the next thing: earlier it would mislead.
class SchoolHints : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;

private:
    void OnButtonUp(const GubboButtonUpMessageEvent& event);

    std::string m_NextAnimation; // of the television's lessons
    bool m_HasExplainedMore = false;

    CLASS(SchoolHints, BRGameObject, m_NextAnimation)
};

// Above flags that lie in wait: raises one for each player who arrives, in that player's colour.
class SchoolFlags : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;

private:
    void OnTutorialFinished(const TutorialFinishedEvent& event);

    std::vector<Ref<SceneObject>> m_Flags; // not yet raised

    CLASS(SchoolFlags, BRGameObject)
};
