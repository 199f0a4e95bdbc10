#pragma once
#include "engine/animation/Animator.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleList.h"
#include "TugNTug.h"

class TugNTugArrow;
class TugNTugGrounded;
class TugNTugPlayer;

// One of the two grips of a shared object. Its player stands below it and goes where it goes.
class TugNTugHandle : public BRGameObject {
public:
    Ref<TugNTugCoopObject> Holder;

    Ref<TugNTugPlayer> Player() const { return m_Player; } // none: it is free
    void AttachPlayer(Ref<TugNTugPlayer> player);          // who comes second is ignored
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

// What two players move together: a shield, a basket. Each pulls it to their own side, both at once hold it where it is. Its parent is the
// body that moves and looks at the players, so the left grip is on the parent's right.
class TugNTugCoopObject : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    enum class EState { STILL, DISPUTED, LEFT, RIGHT };

    EPlayerTeam Team = EPlayerTeam::None; // none: that of its first player
    void Initialize();                    // once, by whoever has made it

    EState State() const;
    Ref<TugNTugHandle> HandleLeft() const { return m_HandleLeft; }
    Ref<TugNTugHandle> HandleRight() const { return m_HandleRight; }
    std::vector<Ref<TugNTugPlayer>> Players() const; // who hold it
    Ref<TugNTugPlayer> GetTheOtherPlayer(const TugNTugPlayer& player) const;
    int32_t Points() const;                                 // of its players, who share them
    Vector3 MovementSpeed() const { return m_Along.speed; } // that it is driven with
    Ref<RigidBody> Body() const { return m_MovementRigidBody; }

    // Called by its handles
    virtual void RegisterPlayer(TugNTugPlayer& player, TugNTugHandle& handle);
    void ReleasePlayer(TugNTugHandle& handle);
    void Move(TugNTugPlayer& player, bool pulls);

    void Respawn(); // lets go of its players
    void SpecialDrag(float drag);
    void ResetDrag();
    void AddForce(Vector3 force, ForceMode mode, bool halt);
    Routine StupidDeliveryJump(Ref<Transform> jumps); // it has brought something
    void PlayGubboHitBallAudio() const;               // both players shout, if it wants them to
    void PlayGubboHitBallAudioReal() const;

    void OnPhysicsStep() override;

private:
    struct Press {
        Ref<TugNTugPlayer> player;
        bool pulls;
    };
    struct Motion { // along the rail in the world, or round a partner about the up axis
        Vector3 speed{0}, acceleration{0};
        double start = 0;

        void Limit(float most)
        {
            if (glm::length(speed) > most)
                speed = Normalize(speed) * most;
        }
    };
    struct Drive { // how a press sets it going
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
    void Present();
    void PlayDisputed() const;

    // Moving
    void MoveAlong();
    void TurnRound(const TugNTugPlayer& partner, float direction);
    std::optional<Vector3> Gather(Motion& motion, const Drive& drive); // what drives it in this step; none: nothing does
    void Fade(Motion& motion, float most) const;
    void EndTap();
    void PlaySlide();

    Ref<TugNTugHandle> m_HandleLeft, m_HandleRight;
    Ref<TugNTugArrow> m_LeftArrow, m_RightArrow;
    Ref<Animator> m_MovementAnimator;   // shows its state; else the nearest above it, if there is one
    Ref<TugNTugGrounded> m_Grounded;    // … and so is this one. None: it is always on the ground
    Ref<RigidBody> m_MovementRigidBody; // else its parent's
    bool m_PlayHitBallSounds = true;
    AudioList::Sounds m_TugSlideAudio = AudioList::Sounds::GEN_TUG_SLIDE;
    AudioList::Sounds m_DisputedSFX = AudioList::Sounds::NONE;
    ParticleList::ParticleSystems m_DisputedParticle = ParticleList::ParticleSystems::NONE;
    Ref<Transform> m_DisputedParticlePos;

    Ref<TugNTugPlayer> m_PlayerLeft, m_PlayerRight;
    Ref<SceneObject> m_CapsuleLeft, m_CapsuleRight; // bounce balls off them
    std::deque<Press> m_Presses;                    // one counts in each step
    bool m_MoveLeft = false, m_MoveRight = false;
    bool m_IsMoving = false; // since a press, and under TAP until its burst is over
    double m_Now = 0;        // game seconds in whole steps: a burst goes equally far at any frame rate
    Motion m_Along, m_Round;
    EState m_PreviousState = EState::STILL;
    int m_MovementsCount = 0; // presses that changed something: the first turn is a short one
    float m_OriginalDrag = 0;
    AudioClipHandle m_SlideSound;
    double m_LastSlide = 0;

    CLASS(TugNTugCoopObject, BRGameObject, Team, m_HandleLeft, m_HandleRight, m_LeftArrow, m_RightArrow, m_MovementAnimator, m_Grounded,
          m_MovementRigidBody, m_PlayHitBallSounds, m_TugSlideAudio, m_DisputedSFX, m_DisputedParticle, m_DisputedParticlePos)
};
