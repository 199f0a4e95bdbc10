#include "WrapPlayer.h"
#include "engine/data/Resources.h"
#include "engine/render/HeadLookAt.h"
#include "engine/ui/Fades.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/framework/computer/BaseAI.h"
#include "game/session/FlowManager.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/host/UIServerGeneric.h"
#include "game/ui/shared/ServerControlUI.h"
#include "WrapGameState.h"
#include "WrapPlayerManager.h"

REGISTER(WrapPlayer)

void WrapPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateCoroutineState(EPlayerState::CUSTOMIZATION, {}, {this, &WrapPlayer::OnCustomizationEnterCR});
    CreateCoroutineState(EPlayerState::IDLE, {}, {this, &WrapPlayer::OnIdleEnterCR});
    CreateState(EPlayerState::RECYCLABLE, {}, {this, &WrapPlayer::OnRecyclableEnter});
    BREvents::AddListener(this, &WrapPlayer::OnAnimationTrigger);
    BREvents::AddListener(this, &WrapPlayer::OnMenuInput);
}

void WrapPlayer::OnDestroy()
{
    StopCheering();
    if (m_Trophy)
        Destroy(*m_Trophy->object);
    ServerPlayer::OnDestroy();
}

// The player is invisible until it drops in.
void WrapPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    Puppet->Rig()->blendTime = 0; // appear immediately instead of blending from the body's previous position
    Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    Puppet->PuppetSetup()->PlayerCapsule->kinematic = true;
    AvatarView->EnableAllRenderers(false);
    if (const auto face = AvatarView->object->InChildren<HeadLookAt>())
        face->sideways = 15; // degrees, so that the apes also look at each other
    ChangeState(EPlayerState::CUSTOMIZATION);
}

// States

Routine WrapPlayer::OnCustomizationEnterCR(FSMState*)
{
    if (ClientState && !playerData->AvatarPhoto())
        ClientState->UIState = GubboClientState::EClientUIState::TAKE_PHOTO;
    else if (ClientState && TarvoxenSettings::DebugConfig()->ShowLevelSelectAtClient)
        ClientState->UIState = GubboClientState::EClientUIState::SHOW_GAMELIST;
    else if (ClientState)
        ClientState->UIState = UIClientStates::EMPTY;
    if (FlowManager::Instance()->AwaitingCelebration.SessionFinished) // the celebration brings the player in later
        co_return;
    co_await StartRoutine(EnterToScene(false, {})); // started separately, because a quickly taken photo must not stop it
    if (playerData && playerData->HasAllData)       // the player has been here before
        ChangeState(EPlayerState::IDLE);
}

Routine WrapPlayer::OnIdleEnterCR(FSMState*)
{
    co_await Seconds(2.3f);
    while (!wrapSceneContext->SpecificPlayerManager()->IsWaitingForPlayers() || !playerData->HasAllData)
        co_await NextFrame();
    ShowActionButton(true);
    if (const Ref<ServerControlUI> menu = ServerControlUI::Instance(); menu && menu->IsVisible())
        menu->UpdateControlState(); // on phones that show the menu, the action button is part of it
}

void WrapPlayer::OnRecyclableEnter(FSMState*)
{
    ShowActionButton(false);
    for (const auto& ai : object->AllInChildren<BaseAI>(true))
        Destroy(*ai->object);
    AI = nullptr;
    RemoveAllProps();
    if (AvatarWidget)
        Destroy(AvatarWidget->object);
    playerData = nullptr;
    object->SetActive(false);
}

void WrapPlayer::OnPlayerButtonDownEvent(uint8_t)
{
    m_LastInput = Time::game;
    GiveSmallInpulseWithCooldown(0);
}

void WrapPlayer::GiveSmallInpulseWithCooldown(float cooldown)
{
    if (Time::game - m_LastImpulseTime < cooldown)
        return;
    const float side = Random::cosmetic.Value() > .5f ? -1 : 1;
    cachedRigidbody()->AddForce({side * 60, 0, 0}, ForceMode::Impulse);
    m_LastImpulseTime = Time::game;
}

// Entering

// Returns in how many seconds this player may land. Players who return together land one after the other.
static float ReserveLanding()
{
    static constexpr double apart = .32; // seconds
    static double last = -Infinity;
    last = last > Time::game + 4 * apart ? Time::game : std::max(Time::game, last + apart); // the game clock may have been reset
    return static_cast<float>(last - Time::game);
}

Routine WrapPlayer::EnterToScene(bool celebration, Ref<AvatarItemAttacher> attacher)
{
    const Ref<WidgetGroup> face = AvatarWidget ? AvatarWidget->object->Get<WidgetGroup>() : nullptr;
    if (!celebration) {
        if (face)
            face->alpha = 0; // the photo would cover the ape's own face on its way down
        if (const float wait = ReserveLanding(); wait > 0)
            co_await Seconds(wait);
    }
    AudioHelper::PlayAudio(AudioList::Sounds::WRAP_CH_SPAWN);
    if (celebration) {
        co_await CelebrateCR(attacher);
        co_return;
    }
    SetAnimationTrigger("Gubbo landing " + std::to_string(PlayerID + 1));
    co_await Seconds(.05f); // by then the clip has moved the ape into the air
    AvatarView->EnableAllRenderers(true);
    co_await Seconds(.7f);
    AudioHelper::PlayAudio(AudioList::Sounds::LOBBY_CH_JUMP_COUCH);
    if (face)
        FadeTo(*face, 1, .2f);
    StartRoutine(LiveOnTheCouchCR());
}

// On the couch

// Long rests, a gesture now and then, glances at the others, and a yawn when nothing has happened for a while.
Routine WrapPlayer::LiveOnTheCouchCR()
{
    static constexpr double secondsUntilYawn = 45;
    m_LastInput = Time::game;
    while (!IsInState(EPlayerState::RECYCLABLE)) {
        co_await Seconds(Random::cosmetic.Range(3.f, 9.f));
        if (!playerData)
            co_return;
        if (!wrapSceneContext->SpecificPlayerManager()->IsWaitingForPlayers())
            continue;
        if (Time::game - m_LastInput > secondsUntilYawn) {
            SetAnimationTrigger("Yawn");
            m_LastInput = Time::game - secondsUntilYawn / 3;
        } else if (Random::cosmetic.Value() < .35f)
            SetAnimationTrigger("Greet " + std::to_string(PlayerID + 1));
        else
            LookAt(*RandomOf(wrapSceneContext->SpecificPlayerManager()->Players(), Random::cosmetic));
    }
}

void WrapPlayer::OnMenuInput(const GubboControlEvent& event)
{
    m_LastInput = Time::game;
    if (const auto players = wrapSceneContext->SpecificPlayerManager(); players->HasPlayer(event.PlayerGuid))
        LookAt(*players->GetPlayerFromGuid(event.PlayerGuid));
}

void WrapPlayer::LookAt(const ServerPlayer& other)
{
    const float side = other.transform().Position().x - transform().Position().x;
    if (&other == this || Time::game - m_LastGlance < 1.5)
        return;
    m_LastGlance = Time::game;
    SetAnimationTrigger(side > 0 ? "Glance left" : "Glance right");
}

Routine WrapPlayer::CelebrateCR(Ref<AvatarItemAttacher> attacher)
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    const bool isForTrophy = flow->IsInBoardGameMode() || flow->IsInSurvivalMode();
    const std::string place = std::to_string(playerData->PositionInLastSession);
    const bool hasTrophy = isForTrophy && attacher;
    if (Contains(playerData->Props(), EAvatarPropId::HEAD_OBJECT_TV))
        RemoveAllProps(); // an AI player's television would hide its face
    if (hasTrophy) {
        m_Trophy = Instantiate(attacher->object, transform())->Get<AvatarItemAttacher>();
        m_Trophy->SetVisible(false);
        m_Trophy->AttachToAvatar(*AvatarView->object);
    }
    SetAnimationTrigger("outro_" + (hasTrophy ? "Trophy" : place));
    co_await Seconds(.05f);
    if (m_Trophy)
        m_Trophy->SetVisible(true);
    AvatarView->EnableAllRenderers(true);
    if (m_Trophy)
        SetPropVisibleByType(EAvatarPropType::HEAD, false); // the trophy would intersect it
    if (m_Glory)
        m_Glory->SetActive(playerData->PositionInLastSession == 1);
    co_await Seconds(.15f);
    const auto mode = isForTrophy ? PlayerAvatarWidget::DisplayMode::None : PlayerAvatarWidget::DisplayMode::Stars;
    StartRoutine(wrapSceneContext->ServerUI()->ShowAvatarForCelebration(this, mode));
    PlayRididIpecificAudio(playerData->PositionInLastSession == 1 ? AudioList::Sounds::CHS_DUMMY_HAPPY : AudioList::Sounds::CHS_DUMMY_SAD);
    co_await Seconds(.35f);
    m_CheerSound = AudioHelper::PlayAudio("WRAP_CROWD_" + place + "PLACE");
}

void WrapPlayer::StopCheering()
{
    if (m_Glory)
        m_Glory->SetActive(false);
    if (m_CheerSound)
        m_CheerSound = AudioHelper::StopAudioFadeout(m_CheerSound, 2);
}

// The trophy

void WrapPlayer::OnAnimationTrigger(const AnimationTriggerEvent& event)
{
    if (event.AnimationParam == "ThrowTrophy" && event.sender && event.sender->InParents<WrapPlayer>(true) == this)
        DetachTrophy();
}

void WrapPlayer::DetachTrophy()
{
    if (!m_Trophy)
        return;
    StartRoutine(ThrowTrophyCR(std::exchange(m_Trophy, nullptr)));
    SetPropVisibleByType(EAvatarPropType::HEAD, true);
}

Routine WrapPlayer::ThrowTrophyCR(Ref<AvatarItemAttacher> trophy)
{
    trophy->Detach();
    if (const Ref<RigidBody> body = trophy->cachedRigidbody()) {
        body->kinematic = false;
        body->AddForce(transform().Rotation() * Normalize({-3, 10, 10}) * m_TrophyThrowForce, ForceMode::Impulse);
    }
    co_await Seconds(3);
    if (trophy)
        Destroy(*trophy->object);
}
