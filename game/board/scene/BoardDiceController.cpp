#include "BoardDiceController.h"
#include "BoardCameraController.h"
#include "BoardHop.h"
#include "game/board/BoardGameManager.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"

REGISTER(BoardDiceController)

using Sounds = AudioList::Sounds;

void BoardDiceController::OnCreate()
{
    InLevel::OnCreate();
    using P = BoardDiceController;
    CreateState(EDiceState::IDLE);
    CreateState(EDiceState::ROLLING, {this, &P::RollingOnUpdate}, {this, &P::RollingOnEnter});
    CreateState(EDiceState::WAITING, {}, {this, &P::WaitingOnEnter});
    CreateCoroutineState(EDiceState::SHOW_TO_CAMERA, {}, {this, &P::ShowToCameraOnEnterCR});
    ChangeState(EDiceState::IDLE);
}

void BoardDiceController::OnDestroy()
{
    m_DiceShakeClip = AudioClipHandle::ReleaseHandle(m_DiceShakeClip);
    BRFiniteStateMachine::OnDestroy();
}

void BoardDiceController::Show(const TheDieConfig& theDieConfig)
{
    object->SetActive(true);
    m_TheDieConfig = theDieConfig;
    for (size_t side = 0; side < std::min(theDieConfig.Faces.size(), m_FacesRenderers.size()); ++side)
        for (const FaceTextureConfig& face : m_FacesTextures)
            if (face.Face == theDieConfig.Faces[side])
                m_FacesRenderers[side]->mesh = face.Sign;
    for (const ThemeTextureConfig& look : m_ThemeTextures)
        if (look.Theme == theDieConfig.Theme)
            m_TheDieRenderer->SetMaterial(look.Body);
    PunchScale(transform(), Vector3(.3f), .4f).SetClock(Clock::Game);
}

// Rolling

void BoardDiceController::RollDice()
{
    m_RollingTime = BoardSceneContext->BoardRules()->RollingAnimationduration;
    PunchScale(transform(), Vector3(.25f), .4f).SetClock(Clock::Game);
    HopTo(transform(), transform().Position(), .5f, .4f); // away from the fist that hits it from below
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_IMP_SINGLE_DICEHIT, transform().Position(), Up);
    ChangeState(EDiceState::ROLLING);
}

void BoardDiceController::RollingOnEnter(FSMState*) { m_DiceShakeClip = AudioHelper::PlayAudio(Sounds::BOARD_DICE_SHAKE); }

void BoardDiceController::RollingOnUpdate()
{
    constexpr Vector3 spin{700, 450, 0}; // degrees per second at the end of the roll
    m_RollingTime -= Time::delta;
    if (m_RollingTime < 0)
        return ChangeState(EDiceState::WAITING);
    m_Middle->SetLocalRotation(Euler(spin * (1 + m_RollingTime) * Time::delta) * m_Middle->LocalRotation());
}

void BoardDiceController::WaitingOnEnter(FSMState*)
{
    m_LastDiceFace = DrawFace();
    TurnToFace(m_LastDiceFace);
    AudioHelper::PlayAudio(Sounds::BOARD_DICE_HITBOARD);
    m_DiceShakeClip = AudioClipHandle::ReleaseHandle(m_DiceShakeClip);
    BoardGameManager::Instance()->LogDieRoll(m_TheDieConfig.Theme, m_LastDiceFace);
}

// A face that the die has twice is drawn twice as often.
BoardDiceController::ETheDieFaces BoardDiceController::DrawFace() const
{
    std::vector<ETheDieFaces> special, normal;
    for (const ETheDieFaces face : m_TheDieConfig.Faces)
        (ETheDieFacesExtensions::IsFaceSpecial(face) ? special : normal).push_back(face);
    const bool isSpecial = Random::game.Value() <= BoardGameManager::Instance()->ChangeOfSpecialFace();
    return RandomOf(normal.empty() || (isSpecial && !special.empty()) ? special : normal);
}

// Turns the face upright and towards the players.
void BoardDiceController::TurnToFace(ETheDieFaces face)
{
    const std::vector<ETheDieFaces>& faces = m_TheDieConfig.Faces;
    const size_t side = std::find(faces.begin(), faces.end(), face) - faces.begin();
    if (side >= m_FacesRenderers.size())
        return;
    const Quaternion toPlayers = Euler(0, 180, 0) * glm::inverse(m_FacesRenderers[side]->transform().LocalRotation());
    TweenValue<Quaternion>(
        this, [this] { return m_Middle->LocalRotation(); }, [this](Quaternion turn) { m_Middle->SetLocalRotation(turn); }, toPlayers, .3f)
        .SetEase(Ease::Back)
        .SetClock(Clock::Game);
}

// Showing

Routine BoardDiceController::ShowToCameraOnEnterCR(FSMState*)
{
    constexpr Vector3 beforeCamera{0, -2.6f, 4.5f}; // metres from the camera: above the head of the player who rolled the die
    const Ref<BoardCameraController> camera = BoardSceneContext->SpecificCameraController();
    camera->AddPointOfInterest(transform());
    MoveTo(transform(), camera->Camera()->transform().Position() + beforeCamera, .5f).SetClock(Clock::Game);
    RotateTo(transform(), BoardSceneContext->BoardRules()->RotationTheDieOnCamera, .5f).SetClock(Clock::Game);
    const BoardRules::TheDieResultFX* fx = BoardSceneContext->BoardRules()->GetFxForTheDieFace(m_LastDiceFace);
    AudioHelper::PlayAudio(fx && fx->Sound != Sounds::NONE ? fx->Sound : Sounds::BOARD_DICE_RESULT);
    co_await Seconds(.4f);
    if (fx && fx->VO != Sounds::NONE)
        AudioHelper::PlayAudio(fx->VO);
    co_await Seconds(1.8f);
    ScaleTo(*m_Middle, 0, .25f).SetClock(Clock::Game);
    camera->RemovePointOfInterest(transform());
}
