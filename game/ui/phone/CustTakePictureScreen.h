#pragma once
#include "engine/platform/CameraTexture.h"
#include "game/loc/Localizers.h"
#include "game/ui/phone/HoldButtons.h"
#include "game/ui/shared/PlayerWidgets.h"

// Makes square photos from what cameras deliver.
struct PictureHelper {
    static constexpr int m_PixtureDimension = 256; // pixels a side

    // The middle of the frame, turned upright clockwise by `rotate` (its sign says nothing), and as in a mirror.
    static Bitmap MakePicture(const Bitmap& frame, int rotate, bool flip);
    static void AdjustDarkImage(Bitmap& picture); // brighter, but never beyond three and a half times
};

// The phone's own camera, live.
class WebCamWidget : public Component {
public:
    struct ModelFPS {
        std::string ModelName; // exactly as the phone calls itself
        int32_t FPS = 30;
        RECORD(ModelName, FPS)
    };

    static bool IsWebCamSupported() { return !CameraTexture::Devices().empty(); }
    static bool IsLikeAMirror() { return CameraTexture::Devices().size() != 1; }
    static bool IsLive() { return !IsWebCamSupported() || CameraTexture::Devices()[0].isLive; }
    void Ask(); // for cameras that are not live: lets the player take a photo
    bool IsAsking() const { return m_CamTexture && m_CamTexture->IsPlaying() && !m_WebCamTextureReady; }
    bool IsWebCamReady() const { return m_WebCamTextureReady; } // it has shown something
    int GetPictureRotation() const { return -m_CamTexture->rotationAngle; }
    Bitmap GetPicture() const; // what it sees now, not yet turned
    int GetCorrectFPS() const;

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    Ref<RawImage> image;
    Ref<Rectangle> imageParent; // mirrors it
    float m_ScaleFactor = 1;
    int32_t m_DefaultFPS = 15;
    std::vector<ModelFPS> m_OverrideFPS;

    Ref<CameraTexture> m_CamTexture;
    bool m_WebCamTextureReady = false;

    CLASS(WebCamWidget, Component, image, imageParent, m_ScaleFactor, m_DefaultFPS, m_OverrideFPS)
};

// The player's photo: look, snap, and hold to confirm, or once more.
class CustTakePictureScreen : public Component {
public:
    Delegate<const Bitmap&> OnPhotoConfirmed;

    void EnableScreen(bool enable);
    void SetAwaited(bool awaited); // all others are done
    void ClickedBackToCamera();
    void ClickedTakePictureButton();
    bool IsInCameraApp() const { return !WebCamWidget::IsLive() && m_WebCamWidget->IsAsking(); }

    void OnCreate() override;
    void OnDestroy() override;

private:
    void TakePicture();
    void ShowPicture(Bitmap picture);
    void UpdateTitle();
    void ClickedContinueButton();
    static Bitmap DummyPicture();
    void SetTakePhotoButtonUsable(bool usable);
    Routine WaitForCameraCR();
    Routine WaitForPhotoCR();

    Ref<UIPlayerAvatarWidget_Client> m_AvatarWidget;
    Ref<WebCamWidget> m_WebCamWidget;
    Ref<UIProgressButton> m_ConfirmButton;
    Ref<SceneObject> m_RetryPanel, m_TakePhotoPanel;
    Ref<Button> m_TakePhotoButton;
    Ref<BriLocTextLocalizer> m_Title;

    RoutineHandle m_WaitForPhoto;
    Bitmap m_lastPhoto; // until it is confirmed
    bool m_HasNoPhoto = false, m_IsAwaited = false;
    Ref<Texture> m_PhotoTexture;

    CLASS(CustTakePictureScreen, Component, m_AvatarWidget, m_WebCamWidget, m_ConfirmButton, m_RetryPanel, m_TakePhotoPanel,
          m_TakePhotoButton, m_Title)
};
