// The phones' page plays no films. Only the phone's camera counts as one, with a single frame: players take it with their own camera app.
#include "engine/platform/VideoDecoder.h"
#include "engine/core/Core.h"
#include "Page.h"

namespace engine {
const bool VideoDecoder::isCameraLive = false;

static std::optional<Bitmap> photo;
static bool isRefused = false;

struct VideoDecoder::Thread {
    bool isCamera = false;
    std::optional<Frame> next;
};

VideoDecoder::VideoDecoder(std::string path, bool) : m_Thread(std::make_unique<Thread>())
{
    m_Thread->isCamera = path == "camera";
    photo.reset();
    isRefused = false;
    if (m_Thread->isCamera)
        Page_takePhoto();
}
VideoDecoder::~VideoDecoder() = default;

const VideoDecoder::Frame* VideoDecoder::Next()
{
    if (m_Thread->isCamera && photo)
        m_Thread->next = Frame{*std::exchange(photo, {})};
    return m_Thread->next ? &*m_Thread->next : nullptr;
}
VideoDecoder::Frame VideoDecoder::Take()
{
    Frame frame = std::move(*m_Thread->next);
    m_Thread->next.reset();
    return frame;
}
bool VideoDecoder::IsOver() { return m_Thread->isCamera && isRefused; }
std::string VideoDecoder::Error() { return m_Thread->isCamera ? "" : "the phones' page plays no films"; }
}

extern "C" FOR_PAGE(photo) void PagePhoto(int width, int height)
{
    engine::isRefused = width == 0; // no photo was taken, or the browser cannot read it
    if (engine::isRefused)
        return;
    engine::Bitmap picture(width, height);
    const std::string pixels = engine::Page::TakeAnswer();
    std::memcpy(picture.pixels.data(), pixels.data(), std::min(pixels.size(), picture.pixels.size()));
    engine::photo = std::move(picture);
}
