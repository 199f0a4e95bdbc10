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
    std::string Identifier; // the name by which tutorials request it
    Ref<UITutorialAnimationItem> AnimationItemPrefab;
    Ref<AnimatorController> ReplacementController; // null: use the template's own
    std::string TitleText;
    std::vector<SpriteChange> SpriteChangeList;
    std::vector<AudioList::Sounds> VoiceLines; // one after the other

    RECORD(Identifier, AnimationItemPrefab, ReplacementController, TitleText, SpriteChangeList, VoiceLines)
};

// A panel on the television that shows one explanation. Its clips can start voice lines and wait for their ends: the animator's parameter
// "DoneVO1" is set after the first line, "DoneVO2" after the second, and so on.
class UITutorialAnimationItem : public BRGameObject {
public:
    void ShowAnimation(const TutorialAnimationSetup& setup);
    void HideAnimation(bool destroyImmediately); // false: after the voice has faded out
    bool IsPlaying() const;

    // Called by clips
    void PlaySoundByTriggerName(const std::string& triggerName); // plays each name only once; ignored while another one plays
    void ChangeTitleText(const std::string& messageText);

    void OnDestroy() override;

private:
    Routine SayCR(std::vector<AudioList::Sounds> lines);
    Routine SetVODoneCR(float duration, std::string boolToSet, std::string triggerName);
    Ref<Animator> Anim() const { return object->Get<Animator>(); }

    Ref<BriLocTextLocalizer> m_MessageText; // null: the panel has no text

    AudioClipHandle m_AudioHandle; // empty while no voice line plays
    std::vector<std::string> m_VOsPlayed;

    CLASS(UITutorialAnimationItem, BRGameObject, m_MessageText)
};

// Shows explanations, one at a time.
class UITutorialAnimation : public BRGameObject {
public:
    void PlayAnimation(const TutorialAnimationSetup& setup); // call HideAnimation before: this does not hide the previous explanation
    void HideAnimation(bool destroyImmediately);

private:
    Ref<UITutorialAnimationItem> m_CurrentAnimItem;

    CLASS(UITutorialAnimation, BRGameObject)
};
