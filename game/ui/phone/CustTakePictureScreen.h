#pragma once
#include "engine/platform/CameraTexture.h"
#include "game/loc/Localizers.h"
#include "game/ui/phone/HoldButtons.h"
#include "game/ui/shared/PlayerWidgets.h"

// Makes square photos from camera frames.
struct PictureHelper {
    static constexpr int m_PixtureDimension = 256; // pixels per side

    // Crops the middle of the frame, rotates it upright (clockwise by `rotate` degrees, ignoring the sign), mirrors it if `flip`.
    static Bitmap MakePicture(const Bitmap& frame, int rotate, bool flip);
    static void AdjustDarkImage(Bitmap& picture); // brightens a dark image, at most by a factor of 3.5
};

// Live preview of the phone's camera.
class WebCamWidget : public Component {
public:
    struct ModelFPS {
        std::string ModelName; // exactly as the phone reports it
        int32_t FPS = 30;
        RECORD(ModelName, FPS)
    };

    static bool IsWebCamSupported() { return !CameraTexture::Devices().empty(); }
    static bool IsMirrored() { return CameraTexture::Devices().size() != 1; }
    static bool IsLive() { return !IsWebCamSupported() || CameraTexture::Devices()[0].isLive; }
    void Ask(); // for cameras without live preview: asks the player to take a photo
    bool IsAsking() const { return m_CamTexture && m_CamTexture->IsPlaying() && !m_WebCamTextureReady; }
    bool IsWebCamReady() const { return m_WebCamTextureReady; } // the camera has delivered a frame
    int GetPictureRotation() const { return -m_CamTexture->rotationAngle; }
    Bitmap GetPicture() const; // the current frame, not rotated yet
    int GetCorrectFPS() const;

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    Ref<RawImage> image;
    Ref<Rectangle> imageParent; // its scale mirrors the image
    float m_ScaleFactor = 1;
    int32_t m_DefaultFPS = 15;
    std::vector<ModelFPS> m_OverrideFPS;

    Ref<CameraTexture> m_CamTexture;
    bool m_WebCamTextureReady = false;

    CLASS(WebCamWidget, Component, image, imageParent, m_ScaleFactor, m_DefaultFPS, m_OverrideFPS)
};

// The screen for the player's photo. After taking it, the player holds a button to confirm it, or takes another one.
class CustTakePictureScreen : public Component {
public:
    Delegate<const Bitmap&> OnPhotoConfirmed;

    void EnableScreen(bool enable);
    void SetAwaited(bool awaited); // true: all other players are ready and wait for this one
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
