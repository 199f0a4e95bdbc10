#include "WrapPlayer.h"
#include "engine/data/Resources.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/computer/BaseAI.h"
#include "game/session/FlowManager.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(WrapPlayer)

void WrapPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateCoroutineState(EPlayerState::CUSTOMIZATION, {}, {this, &WrapPlayer::OnCustomizationEnterCR});
    CreateCoroutineState(EPlayerState::IDLE, {}, {this, &WrapPlayer::OnIdleEnterCR});
    CreateState(EPlayerState::RECYCLABLE, {}, {this, &WrapPlayer::OnRecyclableEnter});
    BREvents::AddListener(this, &WrapPlayer::OnAnimationTrigger);
}

void WrapPlayer::OnDestroy()
{
    StopCheering();
    if (m_Trophy)
        Destroy(*m_Trophy->object);
    ServerPlayer::OnDestroy();
}

// It waits unseen until it drops in.
void WrapPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    Puppet->PuppetSetup()->PlayerCapsule->kinematic = true;
    AvatarView->EnableAllRenderers(false);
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
    if (!FlowManager::Instance()->AwaitingCelebration.SessionFinished) // else the celebration brings it in
        co_await EnterToScene(false, {});
}

Routine WrapPlayer::OnIdleEnterCR(FSMState*)
{
    co_await Seconds(2.3f);
    ShowActionButton(true);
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

void WrapPlayer::GiveSmallInpulseWithCooldown(float cooldown)
{
    if (Time::game - m_LastImpulseTime < cooldown)
        return;
    const float side = Random::game.Value() > .5f ? -1 : 1;
    cachedRigidbody()->AddForce({side * 60, 0, 0}, ForceMode::Impulse);
    m_LastImpulseTime = Time::game;
}

// Coming in

Routine WrapPlayer::EnterToScene(bool celebration, Ref<AvatarItemAttacher> attacher)
{
    AudioHelper::PlayAudio(AudioList::Sounds::WRAP_CH_SPAWN);
    if (celebration) {
        co_await CelebrateCR(attacher);
        co_return;
    }
    SetAnimationTrigger("Gubbo landing " + std::to_string(PlayerID + 1));
    co_await Seconds(.05f); // the clip has it in the air by then
    AvatarView->EnableAllRenderers(true);
}

Routine WrapPlayer::CelebrateCR(Ref<AvatarItemAttacher> attacher)
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    const bool isForTrophy = flow->IsInBoardGameMode() || flow->IsInSurvivalMode();
    const std::string place = std::to_string(playerData->PositionInLastSession);
    if (isForTrophy && attacher) {
        m_Trophy = Instantiate(attacher->object, transform())->Get<AvatarItemAttacher>();
        m_Trophy->SetVisible(false);
        m_Trophy->AttachToAvatar(*AvatarView->object);
        SetAnimationTrigger("outro_Trophy");
    } else
        SetAnimationTrigger("outro_" + place);
    co_await Seconds(.05f);
    if (m_Trophy)
        m_Trophy->SetVisible(true);
    AvatarView->EnableAllRenderers(true);
    co_await Seconds(.15f);
    const auto mode = isForTrophy ? PlayerAvatarWidget::DisplayMode::None : PlayerAvatarWidget::DisplayMode::Stars;
    StartRoutine(wrapSceneContext->ServerUI()->ShowAvatarForCelebration(this, mode));
    PlayRididIpecificAudio(playerData->PositionInLastSession == 1 ? AudioList::Sounds::CHS_DUMMY_HAPPY : AudioList::Sounds::CHS_DUMMY_SAD);
    co_await Seconds(.35f);
    m_CheerSound = AudioHelper::PlayAudio("WRAP_CROWD_" + place + "PLACE");
}

void WrapPlayer::StopCheering() { m_CheerSound = AudioHelper::StopAudioFadeout(m_CheerSound, 2); }

// The trophy

void WrapPlayer::OnAnimationTrigger(const AnimationTriggerEvent& event)
{
    if (event.AnimationParam == "ThrowTrophy" && event.sender && event.sender->InParents<WrapPlayer>(true) == this)
        DetachTrophy();
}

void WrapPlayer::DetachTrophy()
{
    if (m_Trophy)
        StartRoutine(ThrowTrophyCR(std::exchange(m_Trophy, nullptr)));
}

Routine WrapPlayer::ThrowTrophyCR(Ref<AvatarItemAttacher> trophy)
{
    trophy->Detach();
    if (const Ref<RigidBody> body = trophy->cachedRigidbody()) {
        body->kinematic = false;
        body->AddForce(Normalize({-3, 10, 10}) * m_TrophyThrowForce, ForceMode::Impulse);
    }
    co_await Seconds(3);
    if (trophy)
        Destroy(*trophy->object);
}
