#pragma once
#include "engine/animation/Animator.h"
#include "game/audio/AudioHelper.h"
#include "game/loc/Localizers.h"

class UITutorialAnimationItem;

// One explanation of how a phone's button is used.
struct TutorialAnimationSetup {
    struct SpriteChange {
        std::string ImageGameObjectName; // a child with an image
        Ref<engine::Sprite> Sprite;
        RECORD(ImageGameObjectName, Sprite)
    };
    std::string Identifier; // by which the tutorial asks for it
    Ref<UITutorialAnimationItem> AnimationItemPrefab;
    Ref<AnimatorController> ReplacementController; // none: the template's own
    std::string TitleText;
    std::vector<SpriteChange> SpriteChangeList;
    std::vector<AudioList::Sounds> VoiceLines; // one after the other

    RECORD(Identifier, AnimationItemPrefab, ReplacementController, TitleText, SpriteChangeList, VoiceLines)
};

// A panel on the television that shows it. Its clips may ask for voice lines, and go on when one is over: then "DoneVO1" is set, and so on.
class UITutorialAnimationItem : public BRGameObject {
public:
    void ShowAnimation(const TutorialAnimationSetup& setup);
    void HideAnimation(bool destroyImmediately); // else when the voice has faded
    bool IsPlaying() const;

    // Called by clips
    void PlaySoundByTriggerName(const std::string& triggerName); // once for each name, and one at a time
    void ChangeTitleText(const std::string& messageText);

    void OnDestroy() override;

private:
    Routine SayCR(std::vector<AudioList::Sounds> lines);
    Routine SetVODoneCR(float duration, std::string boolToSet, std::string triggerName);
    Ref<Animator> Anim() const { return object->Get<Animator>(); }

    Ref<BriLocTextLocalizer> m_MessageText; // none: it only shows

    AudioClipHandle m_AudioHandle; // while it speaks
    std::vector<std::string> m_VOsPlayed;

    CLASS(UITutorialAnimationItem, BRGameObject, m_MessageText)
};

// The place for them: one at a time.
class UITutorialAnimation : public BRGameObject {
public:
    void PlayAnimation(const TutorialAnimationSetup& setup); // hide the one before first
    void HideAnimation(bool destroyImmediately);

private:
    Ref<UITutorialAnimationItem> m_CurrentAnimItem;

    CLASS(UITutorialAnimation, BRGameObject)
};
