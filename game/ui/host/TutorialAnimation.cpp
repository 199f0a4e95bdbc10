#include "TutorialAnimation.h"
#include "engine/animation/Controller.h"
#include "engine/data/Resources.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/CustomEases.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"

REGISTER(UITutorialAnimation)
REGISTER(UITutorialAnimationItem, PlaySoundByTriggerName, ChangeTitleText)

void UITutorialAnimation::PlayAnimation(const TutorialAnimationSetup& setup)
{
    D::CoreLog("PlayAnimation - setup: " + (setup.AnimationItemPrefab ? setup.AnimationItemPrefab->object->name : ""));
    if (!setup.AnimationItemPrefab)
        return D::CoreLog("PlayAnimation - setup: " + setup.Identifier + " has no prefab animation");
    const Ref<SceneObject> shown = Instantiate(setup.AnimationItemPrefab->object, &transform());
    shown->SetActive(true);
    m_CurrentAnimItem = shown->Get<UITutorialAnimationItem>();
    m_CurrentAnimItem->ShowAnimation(setup);
}

void UITutorialAnimation::HideAnimation(bool destroyImmediately)
{
    if (m_CurrentAnimItem)
        m_CurrentAnimItem->HideAnimation(destroyImmediately);
}

// One panel

void UITutorialAnimationItem::ShowAnimation(const TutorialAnimationSetup& setup)
{
    if (setup.ReplacementController)
        Anim()->SetController(setup.ReplacementController);
    ChangeTitleText(setup.TitleText);
    if (ContainsParam(*Anim(), "Show"))
        Anim()->SetBool("Show", true);
    for (const TutorialAnimationSetup::SpriteChange& change : setup.SpriteChangeList)
        if (const Ref<Transform> child = FindRecursive(transform(), change.ImageGameObjectName))
            child->object->Get<Image>()->picture = change.Sprite;
    StartRoutine(SayCR(setup.VoiceLines));
}

// Says the lines one by one, with time to try each of them.
Routine UITutorialAnimationItem::SayCR(std::vector<AudioList::Sounds> lines)
{
    constexpr float before = 1, between = 4; // seconds
    co_await WaitForZorvikRealtime(before);
    for (const AudioList::Sounds line : lines) {
        while (!AudioHelper::CanPlay(line))
            co_await NextFrame();
        PlaySoundByTriggerName(std::string(EnumName(line)));
        while (m_AudioHandle)
            co_await NextFrame();
        co_await WaitForZorvikRealtime(between);
    }
}

void UITutorialAnimationItem::ChangeTitleText(const std::string& messageText)
{
    if (m_MessageText)
        m_MessageText->SetText(messageText);
}

bool UITutorialAnimationItem::IsPlaying() const
{
    return Anim()->IsActiveAndEnabled() && ContainsParam(*Anim(), "Show") && Anim()->GetBool("Show");
}

void UITutorialAnimationItem::HideAnimation(bool destroyImmediately)
{
    constexpr float fading = .66f; // seconds
    if (IsPlaying())
        Anim()->SetBool("Show", false);
    if (ContainsParam(*Anim(), "HidePhone"))
        Anim()->SetTrigger("HidePhone");
    float delay = 0;
    if (m_AudioHandle) {
        delay = std::min(fading, m_AudioHandle.ClipDurationToEnd());
        m_AudioHandle = AudioHelper::StopAudioFadeout(m_AudioHandle, fading);
    }
    Destroy(object, destroyImmediately ? 0 : delay);
}

void UITutorialAnimationItem::PlaySoundByTriggerName(const std::string& triggerName)
{
    if (m_AudioHandle || Contains(m_VOsPlayed, triggerName))
        return;
    m_AudioHandle = AudioHelper::PlayAudio(triggerName);
    if (m_AudioHandle)
        StartRoutine(SetVODoneCR(m_AudioHandle.ClipDurationToEnd(), "DoneVO" + std::to_string(m_VOsPlayed.size() + 1), triggerName));
}

Routine UITutorialAnimationItem::SetVODoneCR(float duration, std::string boolToSet, std::string triggerName)
{
    co_await WaitUntilAudioClipStarted{m_AudioHandle};
    co_await WaitForZorvikRealtime(duration);
    m_AudioHandle = AudioClipHandle::ReleaseHandle(m_AudioHandle);
    m_VOsPlayed.push_back(triggerName);
    if (ContainsParam(*Anim(), boolToSet))
        Anim()->SetBool(boolToSet, true);
}

void UITutorialAnimationItem::OnDestroy()
{
    if (m_AudioHandle)
        m_AudioHandle = AudioClipHandle::ReleaseHandle(m_AudioHandle);
    BRGameObject::OnDestroy();
}
