#pragma once
#include "engine/render/Post.h"
#include "game/foundation/BRMonoBehaviour.h"

// Beside the television's camera: the only one that changes what is in focus, and blurs the whole picture behind menus and results.
class CameraEffectsController : public BRGameObject {
public:
    // While the picture is blurred these are the settings that come back after it.
    DepthOfField DepthOfFieldSettings() const;
    void SetDepthOfFieldSettings(const DepthOfField& settings);
    void SmoothChangeDepthOfFieldSettings(const DepthOfField& settings, float duration); // seconds of real time
    void ResetDepthOfFieldSettings() { SetDepthOfFieldSettings(m_DefaultDofSettings); }
    const DepthOfField& OriginalDOFSettings() const { return m_OriginalDofSettings; } // asked for last

    bool BlurEnabled() const { return m_CustomFakeBlurEnabled; }
    void SetBlurEnabled(bool enabled);
    void SetBlurEnabled(); // and forgets what was in focus
    void SetBlurDisabled() { SetBlurEnabled(false); }
    void Reset(); // the profile as the scene has it

    static DepthOfField LerpDepthOfFieldSettings(const DepthOfField& from, const DepthOfField& to, float t);

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void UseCopyOfProfile();

    Ref<PostBehaviourTransparent> m_PostBehaviourTransparent; // made when there is none

    Ref<PostBehaviour> m_PostBehaviour;
    Ref<PostProfile> m_OriginalProfile, m_Profile; // the second is its own copy
    bool m_CustomFakeBlurEnabled = false;
    DepthOfField m_OriginalDofSettings, m_DefaultDofSettings, m_PreChangeDofSettings, m_PostChangeDofSettings;
    bool m_DofChangeInProgress = false;
    float m_DofChangeProgress = 0, m_DofChangeSpeed = 1; // the second a second

    CLASS(CameraEffectsController, BRGameObject, m_PostBehaviourTransparent)
};

// Notes at a shot what should be in focus there.
class DOFSetting : public BRGameObject {
public:
    DepthOfField DOFSettings;
    bool FocusOnTarget = true;

    CLASS(DOFSetting, BRGameObject, DOFSettings, FocusOnTarget)
};
