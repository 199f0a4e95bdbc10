#pragma once
#include "AudioHelper.h"
#include "engine/animation/StateBehaviour.h"
#include "game/ui/shared/UISelectionEventSender.h"

// Components that play sounds for scenes and animation clips without extra code.

// Plays sounds when an animation clip calls it. If it has played any when the results are shown, it stops the last one and plays no
// more.
class AnimationSoundTriggers : public BRGameObject {
public:
    void PlaySoundIndexed(int index);
    void PlaySound(std::string id); // the sound's id, not its name in the enum
    void ReleaseAndStopLocalHandle();

    void OnCreate() override;

private:
    template<class Event>
    void StopSoundOn(const Event&)
    {
        ReleaseAndStopLocalHandle();
    }

    std::vector<AudioList::Sounds> m_SoundsToTrigger;
    Ref<Transform> m_3DParent; // if set, sounds of `PlaySound` come from this object
    float m_3DMinDistance = 1, m_3DMaxDistance = 500;
    bool m_ShouldOnlyPlayInGameplay = true, m_IngoreRoundResults = false;

    AudioClipHandle m_AudioHandle; // of the last sound
    bool m_HasEnteredResultScreen = false;

    CLASS(AnimationSoundTriggers, BRGameObject, m_SoundsToTrigger, m_3DParent, m_3DMinDistance, m_3DMaxDistance, m_ShouldOnlyPlayInGameplay,
          m_IngoreRoundResults)
};

// On a player's model: plays sounds for its animation clips, including those in the character's own voice.
class AudioAnimationPlayer : public BRGameObject {
public:
    void PlaySound(std::string triggerName);      // the sound's name in AudioList::Sounds, in any letter case
    void PlayRididIound(std::string triggerName); // in the character's own voice, for example CHS_DUMMY_JUMP
    void StopAllSfx();

    void OnDisable() override { StopAllSfx(); }

private:
    bool m_KeepSfx = false; // remembers the sounds, so that StopAllSfx can stop them

    std::vector<AudioClipHandle> m_PlayingSfxList;

    CLASS(AudioAnimationPlayer, BRGameObject, m_KeepSfx)
};

// In an animation controller: plays a sound when its state is entered.
class PlaySound : public StateBehaviour {
public:
    HelperPlayConfig playConfig;

    void OnStateEnter(Animator&, const StateInfo&, int) override { AudioHelper::PlayAudio(playConfig); }

    CLASS(PlaySound, StateBehaviour, playConfig)
};

// Gives a button its sounds: on the television when it is selected and pressed, on a phone when it is pressed.
class PlayButtonSounds : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    void OnSelected(Ref<Selectable>, bool isSelected);
    void OnClicked();

    Ref<UISelectionEventSender> m_SelectableSender; // if the file sets one, the button has no select sound
    AudioList::Sounds m_ClientclickSfx = AudioList::Sounds::GEN_CLIENT_ITEM_BUTTON;

    CLASS(PlayButtonSounds, BRGameObject, m_SelectableSender, m_ClientclickSfx)
};

// Keeps the audio listener at the position of the active camera.
class AudioListenerTracker : public Component {
public:
    void OnFrame() override;

private:
    Ref<SceneObject> m_ActiveCamera;

    CLASS(AudioListenerTracker, Component)
};
