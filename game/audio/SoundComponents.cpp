#include "SoundComponents.h"
#include "engine/render/Camera.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/session/SessionEvents.h"

REGISTER(AnimationSoundTriggers, PlaySoundIndexed, PlaySound, ReleaseAndStopLocalHandle)
REGISTER(AudioAnimationPlayer, PlaySound, PlayRididIound, StopAllSfx)
REGISTER(PlaySound)
REGISTER(PlayButtonSounds)
REGISTER(AudioListenerTracker)

void AnimationSoundTriggers::OnCreate()
{
    BRGameObject::OnCreate();
    BREvents::AddListener(this, &AnimationSoundTriggers::StopSoundOn<GameplayEnterResultEvent>);
    BREvents::AddListener(this, &AnimationSoundTriggers::StopSoundOn<RestartFullGameStartedEvent>);
    if (!m_IngoreRoundResults)
        BREvents::AddListener(this, &AnimationSoundTriggers::StopSoundOn<OnRoundResultsStartedEvent>);
}

void AnimationSoundTriggers::PlaySoundIndexed(int index)
{
    if (IsEnabled() && !m_HasEnteredResultScreen && index >= 0 && index < static_cast<int>(m_SoundsToTrigger.size()))
        m_AudioHandle = AudioHelper::PlayAudio(m_SoundsToTrigger[index]);
}

void AnimationSoundTriggers::PlaySound(std::string id)
{
    if (!IsEnabled() || id.empty() || m_HasEnteredResultScreen)
        return;
    PlayConfig config{.SoundID = id};
    if (m_3DParent) {
        config.In3D = true;
        config.Target = m_3DParent;
        config.MinDistance = m_3DMinDistance;
        config.MaxDistance = m_3DMaxDistance;
    }
    m_AudioHandle = AudioHelper::PlayAudio(config);
}

void AnimationSoundTriggers::ReleaseAndStopLocalHandle()
{
    if (!m_AudioHandle || !m_ShouldOnlyPlayInGameplay)
        return;
    m_HasEnteredResultScreen = true;
    m_AudioHandle = AudioClipHandle::ReleaseHandle(m_AudioHandle);
}

void AudioAnimationPlayer::PlaySound(std::string triggerName)
{
    if (triggerName.empty())
        return;
    const AudioClipHandle handle = AudioHelper::PlayAudio(std::string_view(triggerName));
    if (!m_KeepSfx)
        return;
    std::erase_if(m_PlayingSfxList, [](const AudioClipHandle& playing) {
        if (playing.IsPlaying())
            return false;
        playing.StopAndRelease();
        return true;
    });
    m_PlayingSfxList.push_back(handle);
}

void AudioAnimationPlayer::PlayRididIound(std::string triggerName)
{
    if (triggerName.empty())
        return;
    const auto player = object->InParents<ServerPlayer>();
    if (!player)
        return D::AudioError("Trying to play gubbo sound '" + triggerName + "' without gubbo player!");
    const auto sound = ParseEnum<AudioList::Sounds>(triggerName, true);
    if (!sound)
        throw Error("there is no sound '" + triggerName + "' in AudioList.inc or AudioNamed.inc");
    player->PlayRididIpecificAudio(*sound);
}

void AudioAnimationPlayer::StopAllSfx()
{
    for (const AudioClipHandle& playing : std::exchange(m_PlayingSfxList, {}))
        playing.StopAndRelease();
}

void PlayButtonSounds::OnFirstFrame()
{
    if (!RididiEnvironment::IsClient() && !m_SelectableSender) {
        m_SelectableSender = object->Add<UISelectionEventSender>();
        m_SelectableSender->SelectionSenderEvent.Add(this, &PlayButtonSounds::OnSelected);
    }
    object->Get<Button>()->onClick.Add(this, &PlayButtonSounds::OnClicked);
}
void PlayButtonSounds::OnSelected(Ref<Selectable>, bool isSelected)
{
    if (isSelected)
        AudioHelper::PlayControl(AudioList::Sounds::GEN_PLAYER_READY_SERVER);
}
void PlayButtonSounds::OnClicked()
{
    AudioHelper::PlayControl(RididiEnvironment::IsClient() ? m_ClientclickSfx : AudioList::Sounds::GEN_PLAYER_READY_SERVER);
}

void AudioListenerTracker::OnFrame()
{
    if (!m_ActiveCamera || !m_ActiveCamera->IsActive())
        if (const Ref<Camera> camera = Camera::Main())
            m_ActiveCamera = camera->object;
    if (m_ActiveCamera)
        transform().SetPosition(m_ActiveCamera->transform().Position());
}
