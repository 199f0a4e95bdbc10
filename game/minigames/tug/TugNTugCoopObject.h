#pragma once
#include "engine/animation/Animator.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleList.h"
#include "TugNTug.h"

class TugNTugArrow;
class TugNTugGrounded;
class TugNTugPlayer;

// One of the two handles of a shared object. Its player becomes its child, and so moves with it.
class TugNTugHandle : public BRGameObject {
public:
    Ref<TugNTugCoopObject> Holder;

    Ref<TugNTugPlayer> Player() const { return m_Player; } // null: the handle is free
    void AttachPlayer(Ref<TugNTugPlayer> player);          // ignored if the handle is taken
    void ReleasePlayer();
    void Move(TugNTugPlayer& player, bool pulls);
    bool IsRight() const;
    bool IsDisputed() const;
    Vector3 MovementSpeed() const;

    void OnDestroy() override;

private:
    Ref<TugNTugPlayer> m_Player;

    CLASS(TugNTugHandle, BRGameObject)
};

// An object that two players move together, such as a shield or a basket. Each player pulls it to their own side. When both pull, it stays
// in place. Its parent is the body that moves and faces the players, so the left handle is on the parent's right.
class TugNTugCoopObject : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    enum class EState { STILL, DISPUTED, LEFT, RIGHT };

    EPlayerTeam Team = EPlayerTeam::None; // None: set to the team of its first player
    void Initialize();                    // call once after creating it

    EState State() const;
    Ref<TugNTugHandle> HandleLeft() const { return m_HandleLeft; }
    Ref<TugNTugHandle> HandleRight() const { return m_HandleRight; }
    std::vector<Ref<TugNTugPlayer>> Players() const; // those who hold it now
    Ref<TugNTugPlayer> GetTheOtherPlayer(const TugNTugPlayer& player) const;
    int32_t Points() const;                                 // of its team
    Vector3 MovementSpeed() const { return m_Along.speed; } // from pulls; not the body's velocity
    Ref<RigidBody> Body() const { return m_MovementRigidBody; }

    // Called by its handles
    virtual void RegisterPlayer(TugNTugPlayer& player, TugNTugHandle& handle);
    void ReleasePlayer(TugNTugHandle& handle);
    void Move(TugNTugPlayer& player, bool pulls);

    void Respawn(); // releases its players
    void SpecialDrag(float drag);
    void ResetDrag();
    void AddForce(Vector3 force, ForceMode mode, bool halt);
    Routine StupidDeliveryJump(Ref<Transform> jumps); // a small hop when it has delivered a ball
    void PlayGubboHitBallAudio() const;               // both players shout, if m_PlayHitBallSounds is set
    void PlayGubboHitBallAudioReal() const;

    void OnPhysicsStep() override;

private:
    struct Press {
        Ref<TugNTugPlayer> player;
        bool pulls;
    };
    struct Motion { // along the rail in world space, or around a partner about the up axis
        Vector3 speed{0}, acceleration{0};
        double start = 0;

        void Limit(float most)
        {
            if (glm::length(speed) > most)
                speed = Normalize(speed) * most;
        }
    };
    struct Drive { // how a press accelerates the object
        float delay, most, burst, burstTime;
        bool keepsBurst;
    };
    const TugNTugRules& Rules() const { return *tugNTugSceneContext->TugNTugRules(); }
    Ref<SceneObject> MakeCapsule(const TugNTugPlayer& player, TugNTugHandle& handle) const;

    // A press
    void ApplyNextPress();
    bool Ignores(const TugNTugPlayer& player) const;
    void Start(EState state);
    Vector3 Direction(EState state) const;
    void SetDirection(Vector3 direction);
    void ShowState();
    void PlayDisputed() const;

    // Moving
    void MoveAlong();
    void TurnRound(const TugNTugPlayer& partner, float direction);
    std::optional<Vector3> Accelerate(Motion& motion, const Drive& drive); // the speed to apply in this step, if any
    void Fade(Motion& motion, float most) const;
    void EndTap();
    void PlaySlide();

    Ref<TugNTugHandle> m_HandleLeft, m_HandleRight;
    Ref<TugNTugArrow> m_LeftArrow, m_RightArrow;
    Ref<Animator> m_MovementAnimator;   // shows its state; null: the nearest one in its parents, if any
    Ref<TugNTugGrounded> m_Grounded;    // null: the nearest one in its parents; without any, it always counts as grounded
    Ref<RigidBody> m_MovementRigidBody; // null: its parent's
    bool m_PlayHitBallSounds = true;
    AudioList::Sounds m_TugSlideAudio = AudioList::Sounds::GEN_TUG_SLIDE;
    AudioList::Sounds m_DisputedSFX = AudioList::Sounds::NONE;
    ParticleList::ParticleSystems m_DisputedParticle = ParticleList::ParticleSystems::NONE;
    Ref<Transform> m_DisputedParticlePos;

    Ref<TugNTugPlayer> m_PlayerLeft, m_PlayerRight;
    Ref<SceneObject> m_CapsuleLeft, m_CapsuleRight; // balls bounce off these instead of the players
    std::deque<Press> m_Presses;                    // one is applied per physics step
    bool m_MoveLeft = false, m_MoveRight = false;
    bool m_IsMoving = false; // true from a press on; with ControlScheme::TAP until its burst ends
    double m_Now = 0;        // game seconds, counted in physics steps so that a burst moves equally far at any frame rate
    Motion m_Along, m_Round;
    EState m_PreviousState = EState::STILL;
    int m_MovementsCount = 0; // presses that changed the state; the first one causes a shorter rotation
    float m_OriginalDrag = 0;
    AudioClipHandle m_SlideSound;
    double m_LastSlide = 0;

    CLASS(TugNTugCoopObject, BRGameObject, Team, m_HandleLeft, m_HandleRight, m_LeftArrow, m_RightArrow, m_MovementAnimator, m_Grounded,
          m_MovementRigidBody, m_PlayHitBallSounds, m_TugSlideAudio, m_DisputedSFX, m_DisputedParticle, m_DisputedParticlePos)
};
