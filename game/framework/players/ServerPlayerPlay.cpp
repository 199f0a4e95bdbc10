#include "game/audio/AudioHelper.h"
#include "game/camera/CameraControllers.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/foundation/Extensions.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/level/GameStateBase.h"
#include "game/fx/ParticleHelper.h"
#include "game/session/ScoringManager.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/host/UIServerGeneric.h"
#include "ServerPlayer.h"
#include "ServerPlayerManager.h"

// What a player does while the game is on: its button, its points, its bonus time and its voice.

// The button

void ServerPlayer::ShowActionButton(bool show, const std::string& text)
{
    if (show == m_ActionButtonShown)
        return;
    if (ClientState) {
        ClientState->ActionButtonText = text;
        if (show)
            ClientState->UIState = UIClientStates::ACTION_BUTTON;
        else if (ClientState->UIState.Value() == EnumValue(UIClientStates::ACTION_BUTTON)) // keep whatever has replaced the button
            ClientState->UIState = UIClientStates::EMPTY;
    }
    const ServerPlayerManager::ButtonDown down(this, &ServerPlayer::OnPlayerButtonDownEventInternal);
    const ServerPlayerManager::ButtonUp up(this, &ServerPlayer::OnPlayerButtonUpEventInternal);
    const Ref<ServerPlayerManager> manager = sceneContext->PlayerManager();
    if (show) {
        manager->AddListenerForButtonDown(Guid(), down);
        manager->AddListenerForButtonUp(Guid(), up);
    } else {
        manager->RemoveListenerForButtonDown(Guid(), down);
        manager->RemoveListenerForButtonUp(Guid(), up);
        m_IsButtonPressed = false;
    }
    m_ActionButtonShown = show;
}

void ServerPlayer::OnPlayerButtonDownEventInternal(uint8_t buttonId)
{
    if (!PlayerInputEnabled)
        return;
    m_IsButtonPressed = true;
    OnPlayerButtonDownEvent(buttonId);
}

void ServerPlayer::OnPlayerButtonUpEventInternal(float duration, uint8_t buttonId)
{
    if (!PlayerInputEnabled)
        return;
    m_IsButtonPressed = false;
    OnPlayerButtonUpEvent(duration, buttonId);
}

// Points

bool ServerPlayer::IsPlaying() const { return sceneContext->GameState()->IsInState(GameStateBase::EGenericGameStates::GAMEPLAY); }

bool ServerPlayer::CanScore() const { return !m_ScoringBlock && IsPlaying(); }

bool ServerPlayer::Score(EnumValue scoreType, Ref<SceneObject> sender, int32_t pointsToAdd)
{
    if (!CanScore())
        return false;
    int32_t points = GetPointsForScoring(scoreType, pointsToAdd);
    if (points > 0)
        points = (points + ScoreAddition()) * (m_InBonusPeriod ? 2 : 1) * ScoreMultiplier();

    BREvents::Raise(OnPlayerGainedPointsEvent{.PlayerGuid = Guid(),
                                              .Addition = points,
                                              .RoundNumber = sceneContext->GameState()->CurrentRound(),
                                              .Team = Team,
                                              .ScoreType = scoreType ? static_cast<EScoreType>(scoreType.Number()) : EScoreType::UNKNOWN});
    const bool hasMultiplier = ScoreAddition() != 0 || ScoreMultiplier() != 1;
    if (const auto camera = sceneContext->CameraController(); camera && m_InBonusPeriod && hasMultiplier)
        camera->ShakeBig();
    ShowScoreAnnouncement(scoreType, MovableRoot()->transform(), points, m_InBonusPeriod, hasMultiplier, AnnouncementColor());
    OnPlayerScored(scoreType, sender, points, true);
    return true;
}

Color ServerPlayer::AnnouncementColor() const { return avatarInfo ? avatarInfo->UISecondaryColor() : Color(); }

FloatingAnnouncementType ServerPlayer::NegativeScoreAnnouncementType() const { return FloatingAnnouncementType::NegativeBoomScore; }

void ServerPlayer::ShowScoreAnnouncement(EnumValue, const Transform& where, int32_t points, bool bonusPeriod, bool extraMultiplier,
                                         Color color)
{
    using enum FloatingAnnouncementType;
    if (points <= 0)
        return ShowAnnouncementForScore(NegativeScoreAnnouncementType(), where, color, points);
    if (!bonusPeriod && !extraMultiplier)
        return ShowAnnouncementForScore(NormalScore, where, color, points);
    const auto type = !bonusPeriod ? CoconutScore : extraMultiplier ? BongoCoconutScore : BongoScore;
    if (const auto interface = sceneContext->ServerUI())
        interface->ShowFloatingAnnouncementColored(type, where, color, points);
}

void ServerPlayer::ShowAnnouncementForScore(FloatingAnnouncementType type, const Transform& where, Color color, int32_t points)
{
    constexpr float soon = .1f;           // seconds
    constexpr Vector2 belowFirst{0, -50}; // pixels
    const bool isSecond = Time::game < std::exchange(m_LastScoredTime, Time::game) + soon;
    if (const auto interface = sceneContext->ServerUI())
        interface->ShowFloatingAnnouncement(where,
                                            {.type = type, .color = color, .score = points, .offset = isSecond ? belowFirst : Vector2(0)});
}

void ServerPlayer::Say(const std::string& words, bool loudly) const
{
    using enum FloatingAnnouncementType;
    if (const auto interface = sceneContext->ServerUI())
        interface->ShowFloatingAnnouncement(MovableRoot()->transform(),
                                            {.type = loudly ? JustTextBig : JustText, .color = AnnouncementColor(), .text = words});
}

void ServerPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t points, bool playEffects)
{
    using enum AudioList::Sounds;
    if (playEffects && points > 0) {
        if (const auto config = sceneContext->Config(); config && config->Minigame().IsTeamGame)
            AudioHelper::PlayAudio(GEN_HYPE_BOB_GOAL_VAR);
        PlayEffect(EPlayerEffect::SCORE);
    } else if (playEffects && points < 0) {
        PlayRididIpecificAudio(CHS_DUMMY_SAD);
        AudioHelper::PlayAudio(GEN_HYPE_BOB_NEGATIVE_A);
    }
    PlayerScoredEvent(*this);
}

void ServerPlayer::AddPracticeStars(int32_t addition)
{
    playerData->SetStarsCount(int64_t(playerData->StarsCount()) + addition);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_ITEM_COLLECT);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_PRACTICE_STAR);
    Say("GEN_LESSON_STAR");
    PlayEffect(EPlayerEffect::COLLECT_ITEM);
}

// Bonus time

static void RaiseBonusModeChanged(const ServerPlayer& player, bool enabled)
{
    BREvents::Raise(OnBonusModeChanged{.PlayerGuid = player.Guid(), .Enabled = enabled});
}

void ServerPlayer::OnStartBonusMode(const OnActivateBonusMode& event)
{
    if (event.PlayerGuid != Guid())
        return;
    if (IsInState(EState::RESULT) || sceneContext->GameState()->IsTimeUp()) // its phone would show the bonus until the next game
        return;
    if (!m_InBonusPeriod) {
        RaiseBonusModeChanged(*this, true);
        Say("GEN_HYPE_BONGO_BASIC", true);
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_BONGOTIME);
        PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_ACTIVEBONGO);
        if (IsPlaying())
            sceneContext->PlayerManager()->ToggleClientBongoTime(Guid(), true);
        Transform& spine = Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::SPINE00)->transform();
        m_BonusModePrt =
            ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_OMNI_BUNGOTRAIL, spine.Position(), Up, -1, true, spine);
    }
    m_InBonusPeriod = true;
    m_BonusPeriodCoroutine.Stop();
    const float duration = sceneContext->GameRules()->GenericGlowingBongoDuration;
    m_BonusPeriodCoroutine = StartDelayedAction(*this, {this, &ServerPlayer::DisableBonusPeriod}, duration);
}

void ServerPlayer::DisableBonusPeriod()
{
    m_InBonusPeriod = false;
    RaiseBonusModeChanged(*this, false);
    sceneContext->PlayerManager()->ToggleClientBongoTime(Guid(), false);
    if (m_BonusModePrt)
        ParticleHelper::StopParticleSystem(std::exchange(m_BonusModePrt, nullptr), true);
    m_BonusPeriodCoroutine.Stop();
}

void ServerPlayer::ShowBonusModeParticle(bool show)
{
    if (!m_BonusModePrt)
        return;
    if (show)
        m_BonusModePrt->Play();
    else
        m_BonusModePrt->Stop();
}

// Sounds

// Plays only one sound per frame: events take priority over movement sounds, and the latest event wins.
void ServerPlayer::PlayRididIpecificAudio(AudioList::Sounds sound)
{
    using enum AudioList::Sounds;
    if (std::exchange(m_SpokeIn, Time::frame) == Time::frame && m_Words.IsPlaying()) {
        if (sound == CHS_DUMMY_JUMP || sound == CHS_DUMMY_LAND || sound == CHS_DUMMY_COLLISION)
            return;
        m_Words.StopAndRelease();
    }
    m_Words = AudioHelper::PlayAudio(AudioHelper::ReplaceDummy(sound, playerData->PlayerName()));
}

static void PlayAirJump(ServerPlayer& player)
{
    const MechanicsTweakables& tuning = *TarvoxenSettings::MechanicsTweakables();
    player.PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_JUMP);
    AudioHelper::PlayAudio(tuning.AirJumpSoundEffect);
    ParticleHelper::PlayParticleSystemColored(tuning.AirJumpParticleEffect, player.MovableRoot()->transform().Position(), Vector3(0),
                                              player.avatarInfo->AvatarColor());
}

void ServerPlayer::PlayEffect(EPlayerEffect effect)
{
    using enum AudioList::Sounds;
    switch (effect) {
    case EPlayerEffect::JUMP:
        return PlayRididIpecificAudio(CHS_DUMMY_JUMP);
    case EPlayerEffect::COLLIDE_WITH_OTHER_PLAYER:
        PlayRididIpecificAudio(CHS_DUMMY_COLLISION);
        AudioHelper::PlayAudio(GEN_CH_HIT_CH);
        return;
    case EPlayerEffect::COLLECT_ITEM:
        return PlayRididIpecificAudio(CHS_DUMMY_COLLECT);
    case EPlayerEffect::CELEBRATE_WIN:
        return PlayRididIpecificAudio(CHS_DUMMY_WINNING);
    case EPlayerEffect::SCORE:
        return PlayRididIpecificAudio(CHS_DUMMY_SCORE);
    case EPlayerEffect::LAND:
        return PlayRididIpecificAudio(CHS_DUMMY_LAND);
    case EPlayerEffect::BUSTED:
        return PlayRididIpecificAudio(CHS_DUMMY_BUSTED);
    case EPlayerEffect::BREAKING:
        return PlayRididIpecificAudio(CHS_DUMMY_BREAKING);
    case EPlayerEffect::COLLIDE_WITH_WALL:
        AudioHelper::PlayAudio(GEN_CH_HIT_WALL);
        return;
    case EPlayerEffect::AIR_JUMP:
        return PlayAirJump(*this);
    }
}

void ServerPlayer::PlayNoActionEffect() { PlayEffect(Random::cosmetic.Value() >= .9f ? EPlayerEffect::BUSTED : EPlayerEffect::JUMP); }
