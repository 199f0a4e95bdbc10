#include "CameraTexture.h"
#include "Device.h"
#include "engine/core/Clocks.h"
#include "Installation.h"
#include "VideoDecoder.h"
#include <unistd.h>

namespace engine {
static std::vector<CameraTexture*> playing;
static std::string chosenFile;
static int chosenAngle = 0;
static bool isChosenMirrored = false;

void CameraTexture::SetSource(std::string_view file)
{
    const size_t comma = std::min(file.find(','), file.size()), second = std::min(file.find(',', comma + 1), file.size());
    chosenFile = file.substr(0, comma);
    chosenAngle = comma < file.size() ? std::atoi(std::string(file.substr(comma + 1, second - comma - 1)).c_str()) : 0;
    isChosenMirrored = second < file.size() && file.substr(second + 1) == "mirrored";
}

static std::string SourceFile()
{
    if (!chosenFile.empty())
        return chosenFile;
    const int count = 4; // pictures in content/camera/; a fifth phone shows the first again
    const int number = CameraTexture::portrait > 0 ? CameraTexture::portrait : std::max(1, Installation::Number());
    const std::string file = Device::streamingFolder + "/camera/" + std::to_string((number - 1) % count + 1) + ".png";
    return access(file.c_str(), R_OK) == 0 ? file : "";
}

std::vector<CameraTexture::Info> CameraTexture::Devices()
{
    if (SourceFile().empty())
        return {};
    return {{"Front camera", true, VideoDecoder::isCameraLive}};
}

CameraTexture::CameraTexture(std::string name, int width, int height, int rate)
    : Texture(16, 16),
      m_Name(std::move(name)),
      m_WantedWidth(width),
      m_WantedHeight(height),
      m_Interval(1. / std::clamp(rate, 1, 60))
{
}
CameraTexture::~CameraTexture() { Stop(); }

void CameraTexture::Play()
{
    const std::string file = SourceFile();
    if (m_Decoder || file.empty())
        return;
    m_Decoder = std::make_unique<VideoDecoder>(file, true);
    m_NextTime = 0;
    playing.push_back(this);
}
void CameraTexture::Stop()
{
    m_Decoder = nullptr;
    std::erase(playing, this);
}
bool CameraTexture::HasNewFrame() const { return m_FrameOfPicture == Time::frame; }

void CameraTexture::Update()
{
    for (CameraTexture* camera : std::vector(playing)) // a copy, since cameras may stop meanwhile
        camera->FetchFrame();
}

// Rotates by quarter turns counterclockwise, like the image of a sensor that is mounted at this angle.
static Bitmap Rotated(const Bitmap& from, int angle)
{
    const bool isAcross = angle % 180 != 0;
    Bitmap to(isAcross ? from.height : from.width, isAcross ? from.width : from.height);
    for (int y = 0; y < to.height; ++y)
        for (int x = 0; x < to.width; ++x) {
            const auto [fromX, fromY] = angle == 90    ? std::pair{from.width - 1 - y, x}
                                        : angle == 180 ? std::pair{from.width - 1 - x, from.height - 1 - y}
                                        : angle == 270 ? std::pair{y, from.height - 1 - x}
                                                       : std::pair{x, y};
            std::memcpy(to.At(x, y), from.At(fromX, fromY), 4);
        }
    return to;
}

void CameraTexture::FetchFrame()
{
    if (m_Decoder->IsOver()) {
        if (const std::string error = m_Decoder->Error(); !error.empty())
            Log::Write(LogKind::Error, "the camera cannot show '" + SourceFile() + "': " + error);
        return Stop();
    }
    if (Time::real < m_NextTime || !m_Decoder->Next())
        return;
    m_NextTime = Time::real + m_Interval;
    Bitmap picture = m_Decoder->Take().picture;

    // Crop the middle of the image to the requested aspect ratio.
    const int width = std::max(1, m_WantedWidth), height = std::max(1, m_WantedHeight);
    const int cutWidth = std::min<int64_t>(picture.width, static_cast<int64_t>(picture.height) * width / height);
    const int cutHeight = std::min<int64_t>(picture.height, static_cast<int64_t>(picture.width) * height / width);
    picture = picture.Part((picture.width - cutWidth) / 2, (picture.height - cutHeight) / 2, std::max(1, cutWidth), std::max(1, cutHeight))
                  .Scaled(width, height);

    rotationAngle = ((chosenAngle % 360 + 360) % 360) / 90 * 90;
    verticallyMirrored = isChosenMirrored;
    m_Pixels = Rotated(picture, rotationAngle);
    if (verticallyMirrored) // flip the rows of the sensor's image
        for (int y = 0; y < m_Pixels.height / 2; ++y)
            std::swap_ranges(m_Pixels.At(0, y), m_Pixels.At(0, y) + m_Pixels.width * 4, m_Pixels.At(0, m_Pixels.height - 1 - y));
    Set(m_Pixels);
    m_FrameOfPicture = Time::frame;
}
}
