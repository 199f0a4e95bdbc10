#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "game/net/NetworkEvent.h"
#include "GameplayEvents.h"
#include "SceneContext.h"

// What all tutorials share besides their game state: the players' behaviour, the next hint, and a flag for each player who has finished.

// A player in a tutorial. Its ape idles while the phone is disconnected, and no AI takes over. Use it as a base class:
// `class TutWobblePlayer : public TutorialPlayer<WobbleJumpPlayer>`.
template<class Player>
class TutorialPlayer : public Player {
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
        // If the phone returns while its player is still finishing a move (see CanStartIdling), there is nothing to restore.
        if (event.Toggled && CanStartIdling())
            this->ChangeToDisconnetedState();
        else if (!event.Toggled && (this->IsInState(DISCONNECTED_IN_TUTORIAL) || this->IsInState(AI_TUTORIAL)))
            ChangeToDefaultState();
    }

protected:
    virtual bool CanStartIdling() const = 0; // false during a move, which the player finishes before it idles
};

// Shows the next tutorial animation on the television once every player has held the button. Shown earlier, it would mislead them.
class TutorialHints : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;

private:
    void OnButtonUp(const GubboButtonUpMessageEvent& event);

    std::string m_NextAnimation; // key of the tutorial animation in UIServerSettings
    bool m_HasExplainedMore = false;

    CLASS(TutorialHints, BRGameObject, m_NextAnimation)
};

// Parent of hidden flags: raises one for each player who finishes the tutorial, in that player's colour.
class TutorialFlags : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;

private:
    void OnTutorialFinished(const TutorialFinishedEvent& event);

    std::vector<Ref<SceneObject>> m_Flags; // not yet raised

    CLASS(TutorialFlags, BRGameObject)
};
