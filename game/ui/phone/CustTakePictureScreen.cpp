#include "CustTakePictureScreen.h"
#include "engine/data/Resources.h"
#include "engine/platform/Device.h"
#include "game/platform/Analytics.h"

REGISTER(WebCamWidget)
REGISTER(CustTakePictureScreen, ClickedBackToCamera, ClickedTakePictureButton)

// Photos

static Bitmap Rearranged(const Bitmap& square, auto from) // `from` returns the source position of each pixel
{
    Bitmap result(square.width, square.height);
    for (int y = 0; y < square.height; ++y)
        for (int x = 0; x < square.width; ++x) {
            const auto [fromX, fromY] = from(x, y);
            std::memcpy(result.At(x, y), square.At(fromX, fromY), 4);
        }
    return result;
}

Bitmap PictureHelper::MakePicture(const Bitmap& frame, int rotate, bool flip)
{
    const int side = std::min(frame.width, frame.height), last = m_PixtureDimension - 1;
    Bitmap picture = frame.Part((frame.width - side) / 2, (frame.height - side) / 2, side, side).Scaled(last + 1, last + 1);
    switch (std::abs(rotate)) {
    case 90:
        picture = Rearranged(picture, [&](int x, int y) { return std::pair(y, last - x); });
        break;
    case 180:
        picture = Rearranged(picture, [&](int x, int y) { return std::pair(last - x, last - y); });
        break;
    case 270:
        picture = Rearranged(picture, [&](int x, int y) { return std::pair(last - y, x); });
        break;
    }
    return flip ? Rearranged(picture, [&](int x, int y) { return std::pair(last - x, y); }) : picture;
}

void PictureHelper::AdjustDarkImage(Bitmap& picture)
{
    static constexpr float dark = .3f, mostBrighter = 3.5f;
    double sum = 0;
    for (size_t i = 0; i < picture.pixels.size(); i += 4)
        sum += (picture.pixels[i] + picture.pixels[i + 1] + picture.pixels[i + 2]) / (3 * 255.);
    const double mean = sum / (m_PixtureDimension * m_PixtureDimension);
    if (mean <= 0 || mean >= dark)
        return;
    const double brighter = std::min<double>(dark / mean, mostBrighter);
    for (size_t i = 0; i < picture.pixels.size(); ++i)
        if (i % 4 != 3)
            picture.pixels[i] = static_cast<uint8_t>(std::min(255., picture.pixels[i] * brighter));
}

// Camera

int WebCamWidget::GetCorrectFPS() const
{
    for (const ModelFPS& model : m_OverrideFPS)
        if (!Device::model.empty() && model.ModelName == Device::model)
            return model.FPS;
    return m_DefaultFPS;
}

void WebCamWidget::OnEnable()
{
    m_WebCamTextureReady = false;
    image->color = {1, 1, 1, 0}; // invisible until the camera delivers an image
    if (const Ref<PlayerData> player = PlayerData::LocalData())
        CameraTexture::portrait = player->AvatarId() + 1; // without a real camera, the image is a duck on the player's colour
    const std::vector<CameraTexture::Info> cameras = CameraTexture::Devices();
    if (cameras.empty())
        return;
    const auto selfie = std::find_if(cameras.begin(), cameras.end(), [](const CameraTexture::Info& camera) { return camera.facesUser; });
    const std::string name = cameras.size() == 1 ? cameras[0].name : selfie != cameras.end() ? selfie->name : "";
    m_CamTexture = New<CameraTexture>(name, 512, 512, GetCorrectFPS());
    m_CamTexture->name = "WebCamWidget_WebCamTexture";
    image->texture = m_CamTexture;
    if (IsLive())
        m_CamTexture->Play();
    imageParent->SetLocalScale({IsMirrored() ? -m_ScaleFactor : m_ScaleFactor, m_ScaleFactor, m_ScaleFactor});
}

void WebCamWidget::Ask()
{
    m_WebCamTextureReady = false;
    m_CamTexture->Stop();
    m_CamTexture->Play();
}

void WebCamWidget::OnFrame()
{
    if (!m_CamTexture || !m_CamTexture->HasNewFrame())
        return;
    m_WebCamTextureReady = true;
    image->color = {};
    static constexpr int notYet = 100; // pixels: before the camera knows its size, it reports a smaller one
    if (m_CamTexture->width < notYet)
        return;
    // The square in the middle, as it will be in the photo.
    const float side = std::min(m_CamTexture->width, m_CamTexture->height), across = side / m_CamTexture->width,
                down = side / m_CamTexture->height;
    image->part = {(1 - across) / 2, (1 - down) / 2, across, down};
    if (m_CamTexture->verticallyMirrored)
        image->part = {image->part.x, image->part.y + down, across, -down};
    image->transform().SetLocalRotation(Euler(0, 0, -m_CamTexture->rotationAngle));
}

void WebCamWidget::OnDisable()
{
    image->texture = nullptr;
    if (m_CamTexture)
        m_CamTexture->Stop();
    Destroy(std::exchange(m_CamTexture, {}));
}

Bitmap WebCamWidget::GetPicture() const
{
    Bitmap picture = m_CamTexture->Pixels();
    if (m_CamTexture->verticallyMirrored)
        for (int y = 0; y < picture.height / 2; ++y)
            std::swap_ranges(picture.At(0, y), picture.At(0, y) + picture.width * 4, picture.At(0, picture.height - 1 - y));
    return picture;
}

// The screen

void CustTakePictureScreen::OnCreate() { m_ConfirmButton->OnClick.Add(this, &CustTakePictureScreen::ClickedContinueButton); }
void CustTakePictureScreen::OnDestroy() { m_ConfirmButton->OnClick.Remove(this, &CustTakePictureScreen::ClickedContinueButton); }

void CustTakePictureScreen::EnableScreen(bool enable)
{
    object->SetActive(enable);
    if (!enable)
        return;
    if (m_lastPhoto.pixels.empty())
        ClickedBackToCamera();
    else // the connection was lost before the television got the photo
        m_AvatarWidget->UpdatePhoto(m_PhotoTexture);
}

void CustTakePictureScreen::SetAwaited(bool awaited)
{
    m_IsAwaited = awaited;
    UpdateTitle();
}

void CustTakePictureScreen::UpdateTitle()
{
    m_Title->SetText(m_IsAwaited ? "CLIENT_PHOTO_AWAITED" : m_HasNoPhoto ? "CLIENT_PHOTO_NONE" : "CLIENT_PHOTO_TITLE");
}

void CustTakePictureScreen::ClickedBackToCamera()
{
    m_lastPhoto = {};
    m_HasNoPhoto = false;
    UpdateTitle();
    m_TakePhotoPanel->SetActive(true);
    m_RetryPanel->SetActive(false);
    m_WebCamWidget->object->SetActive(true);
    if (!m_WebCamWidget->IsWebCamReady() && WebCamWidget::IsLive())
        StartRoutine(WaitForCameraCR());
}

Routine CustTakePictureScreen::WaitForCameraCR()
{
    SetTakePhotoButtonUsable(false);
    co_await Seconds(1); // don't wait for the camera any longer: if there is none, the photo is a built-in image
    SetTakePhotoButtonUsable(true);
}

void CustTakePictureScreen::SetTakePhotoButtonUsable(bool usable)
{
    m_TakePhotoButton->interactable = usable;
    for (const Ref<Image>& part : m_TakePhotoButton->object->AllInChildren<Image>())
        part->color.a = usable ? 1 : .2f;
}

// The phone's camera app opens in front of the game. A player who returns without a photo gets a built-in image.
Routine CustTakePictureScreen::WaitForPhotoCR()
{
    m_WebCamWidget->Ask();
    while (m_WebCamWidget->IsAsking())
        co_await NextFrame();
    TakePicture();
}

void CustTakePictureScreen::ClickedTakePictureButton()
{
    if (WebCamWidget::IsLive())
        return TakePicture();
    m_WaitForPhoto.Stop();
    m_WaitForPhoto = StartRoutine(WaitForPhotoCR());
}

void CustTakePictureScreen::ShowPicture(Bitmap picture)
{
    m_lastPhoto = std::move(picture);
    Destroy(m_PhotoTexture);
    m_PhotoTexture = New<Texture>(m_lastPhoto);
    m_PhotoTexture->name = "PictureHelperCroppedPicture";
    m_AvatarWidget->UpdatePhoto(m_PhotoTexture);
    m_WebCamWidget->object->SetActive(false);
    m_TakePhotoPanel->SetActive(false);
    m_RetryPanel->SetActive(true);
    UpdateTitle();
}

Bitmap CustTakePictureScreen::DummyPicture()
{
    return PictureHelper::MakePicture(Resources::Load<Texture>("DummyPics/Avatar_Default_Selfie")->Read(), 0, false);
}

void CustTakePictureScreen::TakePicture()
{
    m_HasNoPhoto = !WebCamWidget::IsWebCamSupported() || !m_WebCamWidget->IsWebCamReady();
    ShowPicture(m_HasNoPhoto ? DummyPicture()
                             : PictureHelper::MakePicture(m_WebCamWidget->GetPicture(), m_WebCamWidget->GetPictureRotation(),
                                                          WebCamWidget::IsMirrored()));
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_PHOTO);
    AnalyticsHelper::SendEvent("Selfie");
}

void CustTakePictureScreen::ClickedContinueButton()
{
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BUTTON_PRESS);
    OnPhotoConfirmed(std::exchange(m_lastPhoto, {}));
}
