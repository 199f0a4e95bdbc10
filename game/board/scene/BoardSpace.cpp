#include "BoardSpace.h"
#include "engine/animation/Tween.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/board/BoardGameManager.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"

REGISTER(BoardTrophySpace)
REGISTER(BoardSpace)

using Sounds = AudioList::Sounds;

void BoardTrophySpace::ShowFinish(int index)
{
    if (m_CurrentIndex >= index)
        return;
    m_CurrentIndex = index;
    PunchScale(transform(), Vector3(-.15f, .35f, -.15f), .8f, 6).SetClock(Clock::Game);
}

void BoardSpace::OnCreate()
{
    InLevel::OnCreate();
    m_BoardTile = BoardGameManager::Instance()->GetBoardTileByIndex(m_BoardIndex);
}

// Appearance

std::string BoardSpace::KindOfTile() const
{
    if (!IsSpring())
        return std::string(EnumValue(m_BoardTile->TileType).Name());
    const int shift = m_BoardTile->SpringShift;
    return (shift > 0 ? "Spring+" : "Spring") + std::to_string(shift);
}

bool BoardSpace::HasGame() const { return m_BoardTile->TileType == EBoardTileType::GAME || m_BoardTile->TileType == EBoardTileType::START; }

Ref<Sprite> BoardSpace::Picture() const
{
    const std::string name = HasGame() ? m_BoardTile->GameToPlay : KindOfTile();
    Ref<Sprite> picture = BoardSceneContext->BoardRules()->GetTextureForGame(name);
    if (!picture && HasGame())
        picture = EnabledGames::Instance()->GetGameByLevelName(name).GameIcon;
    if (picture)
        picture->Prepare(); // the scene's file does not reference it, so it was not preloaded
    return picture;
}

void BoardSpace::RefreshIconOnSpace()
{
    if (!m_BoardTile)
        return object->SetActive(false);
    const std::string kind = KindOfTile();
    const Ref<Transform> own = m_Kinds->Find(kind);
    const Ref<Transform> shown = own ? own : m_Kinds->Find(!IsSpring() ? "GAME" : m_BoardTile->SpringShift < 0 ? "Spring-" : "Spring");
    for (const Ref<Transform>& one : GetChildren(*m_Kinds))
        one->object->SetActive(one == shown);
    if (m_Stand) // a finish space after the first one appears when a player gets there
        m_Stand->object->SetActive(GetWinnerOffset() <= 0);
    RotateBy(*m_Kinds, {360, 0, 0}, .5f).SetClock(Clock::Game);

    const Ref<Sprite> picture = m_GameIconRenderer->sprite = Picture();
    if (const Ref<Transform> sign = shown->Find("Sign"))
        sign->object->SetActive(!picture);
    m_TileNameText->object->SetActive(!picture && (HasGame() || !own));
    m_TileNameText->SetText(HasGame() ? m_BoardTile->GameToPlay : IsSpring() ? kind.substr(std::strlen("Spring")) : kind);
    if (m_BoardTile->SurvivalBobCheckpoint && !std::exchange(m_HasCheckpointSign, true))
        Instantiate(m_CheckpointSign, transform().Position(), Quaternion(1, 0, 0, 0));
}

// Arriving characters

void BoardSpace::StepOnSpaceByCharacter()
{
    PunchScale(transform(), Vector3(.12f, -.3f, .12f), .35f).SetClock(Clock::Game);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_VOL_MONKEYSTOMP_PUFF_WHITE, transform().Position(), Up);
    AudioHelper::PlayAudio(Sounds::GEN_CH_LAND);
}

void BoardSpace::StepOnSpringByCharacter()
{
    if (!m_BoardTile || !IsSpring())
        return;
    PunchScale(transform(), Vector3(-.2f, 2.5f, -.2f), .6f, 8, .4f).SetClock(Clock::Game);
    AudioHelper::PlayAudio(Sounds::BOARD_SPRING);
}

// Chooses another one of the spring's `SpringShiftFlipPossibilities`, or 2 if there is no other. Without any possibilities, only springs
// that throw backwards change.
void BoardSpace::ChangeShift()
{
    std::vector<int32_t> others = m_BoardTile->SpringShiftFlipPossibilities;
    if (m_BoardTile->SpringShift >= 0 && others.empty())
        return;
    if (const auto same = std::find(others.begin(), others.end(), m_BoardTile->SpringShift); same != others.end())
        others.erase(same);
    m_BoardTile->SpringShift = others.empty() ? 2 : RandomOf(others);
    RefreshIconOnSpace();
}

Vector3 BoardSpace::ShowFinish()
{
    constexpr float higherEach = .95f; // metres
    const int place = GetWinnerOffset();
    const Vector3 raised(0, higherEach * place, 0);
    if (m_Stand) {
        m_Stand->object->SetActive(true);
        LocalMoveTo(*m_Stand, raised, .4f).SetEase(Ease::Back).SetClock(Clock::Game);
    }
    if (const auto trophy = BoardSceneContext->object->InChildren<BoardTrophySpace>())
        trophy->ShowFinish(place);
    return raised;
}
