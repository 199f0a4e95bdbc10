#pragma once
#include "engine/render/Post.h"
#include "game/foundation/BRMonoBehaviour.h"

// On the television's camera. Only this component changes the depth of field. It also blurs the whole image behind menus and results.
class CameraEffectsController : public BRGameObject {
public:
    // While the image is blurred, these are the settings that apply after the blur.
    DepthOfField DepthOfFieldSettings() const;
    void SetDepthOfFieldSettings(const DepthOfField& settings);
    void SmoothChangeDepthOfFieldSettings(const DepthOfField& settings, float duration); // seconds of real time
    void ResetDepthOfFieldSettings() { SetDepthOfFieldSettings(m_DefaultDofSettings); }
    const DepthOfField& OriginalDOFSettings() const { return m_OriginalDofSettings; } // as last set

    bool BlurEnabled() const { return m_CustomFakeBlurEnabled; }
    void SetBlurEnabled(bool enabled);
    void SetBlurEnabled(); // also restores the default depth of field, which applies when the blur ends
    void SetBlurDisabled() { SetBlurEnabled(false); }
    void Reset(); // restores the scene's post-processing profile

    static DepthOfField LerpDepthOfFieldSettings(const DepthOfField& from, const DepthOfField& to, float t);

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void UseCopyOfProfile();

    Ref<PostBehaviourTransparent> m_PostBehaviourTransparent; // created if the object has none

    Ref<PostBehaviour> m_PostBehaviour;
    Ref<PostProfile> m_OriginalProfile, m_Profile; // m_Profile is this component's own copy
    bool m_CustomFakeBlurEnabled = false;
    DepthOfField m_OriginalDofSettings, m_DefaultDofSettings, m_PreChangeDofSettings, m_PostChangeDofSettings;
    bool m_DofChangeInProgress = false;
    float m_DofChangeProgress = 0, m_DofChangeSpeed = 1; // from 0 to 1; increase per second

    CLASS(CameraEffectsController, BRGameObject, m_PostBehaviourTransparent)
};

// Stores the depth of field for a camera shot.
class DOFSetting : public BRGameObject {
public:
    DepthOfField DOFSettings;
    bool FocusOnTarget = true;

    CLASS(DOFSetting, BRGameObject, DOFSettings, FocusOnTarget)
};
