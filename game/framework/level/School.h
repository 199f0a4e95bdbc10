#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "game/net/NetworkEvent.h"
#include "GameplayEvents.h"
#include "SceneContext.h"

// What all schools share beside their game state: pupils, words at their own apes, and a flag for each who is through.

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

// Says HOLD beside whoever taps where one should hold. When all have held once, the television explains the next thing: earlier it would
// mislead.
class SchoolHints : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;

private:
    void OnButtonDown(const GubboButtonDownMessageEvent& event);
    void OnButtonUp(const GubboButtonUpMessageEvent& event);
    void ShowHint(const std::string& guid);
    void ExplainMore();

    std::string m_Hint = "CLIENT_CONTROLS_HOLD"; // text key
    float m_ShortTap = .25f;                     // seconds; who holds longer has understood
    std::string m_NextAnimation;                 // of the television's lessons; none: there is nothing more

    struct Pupil {
        double pressed = 0, told = 0; // game time
        bool holds = false;
    };
    std::map<std::string, Pupil> m_Pupils;
    bool m_HasExplainedMore = false;

    CLASS(SchoolHints, BRGameObject, m_Hint, m_ShortTap, m_NextAnimation)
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
