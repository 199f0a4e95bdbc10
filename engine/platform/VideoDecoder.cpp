#include "VideoDecoder.h"
#include "engine/core/Clocks.h"
#include <condition_variable>
#include <mutex>
#include <thread>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/imgutils.h>
#include <libswscale/swscale.h>
}

namespace engine {
namespace {
constexpr size_t FramesAhead = 2;
constexpr int LargestSide = 4096;           // larger pictures are shrunk
constexpr int64_t MostPixels = 250'000'000; // no phone takes larger ones

template<auto Free>
struct FreeBy {
    template<class T>
    void operator()(T* target) const
    {
        Free(&target);
    }
};
struct FreeScaler {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};

// Phones store pictures in their sensor's orientation, with metadata that says how to rotate them.
Bitmap Upright(Bitmap from, const AVFrame& noted)
{
    const AVFrameSideData* note = av_frame_get_side_data(&noted, AV_FRAME_DATA_DISPLAYMATRIX);
    if (!note)
        return from;
    const auto* matrix = reinterpret_cast<const int32_t*>(note->data); // in 65536ths
    const auto way = [&](int at) { return (matrix[at] > 0x8000) - (matrix[at] < -0x8000); };
    const int rightX = way(0), rightY = way(1), downX = way(3), downY = way(4); // where the next pixel and the next row go
    const bool isAcross = rightX == 0;
    if (isAcross != (downY == 0) || isAcross == (rightY == 0) || isAcross == (downX == 0)) // not a rotation by quarter turns
        return from;
    Bitmap to(isAcross ? from.height : from.width, isAcross ? from.width : from.height);
    const int firstX = rightX + downX < 0 ? to.width - 1 : 0, firstY = rightY + downY < 0 ? to.height - 1 : 0;
    for (int y = 0; y < from.height; ++y)
        for (int x = 0; x < from.width; ++x)
            std::memcpy(to.At(firstX + rightX * x + downX * y, firstY + rightY * x + downY * y), from.At(x, y), 4);
    return to;
}
}

struct VideoDecoder::Thread {
    std::string path;
    bool loop;

    std::mutex mutex; // guards what follows
    std::condition_variable changed;
    std::deque<Frame> ready;
    std::string error;
    bool isOver = false, isStopping = false;

    std::unique_ptr<AVFormatContext, FreeBy<avformat_close_input>> file;
    std::unique_ptr<AVCodecContext, FreeBy<avcodec_free_context>> codec;
    std::unique_ptr<SwsContext, FreeScaler> scaler;
    int stream = -1;
    std::thread thread;

    Thread(std::string path, bool loop) : path(std::move(path)), loop(loop), thread([this] { Run(); }) {}
    ~Thread()
    {
        {
            std::lock_guard lock(mutex);
            isStopping = true;
        }
        changed.notify_all();
        thread.join();
    }

    void Run()
    {
        av_log_set_level(AV_LOG_QUIET); // this class reports errors itself
        std::string failure;
        int64_t frames = 0;
        for (int restarts = 0; failure.empty() && (restarts == 0 || (loop && frames > 0)); ++restarts) {
            if (restarts == 0 || !Rewind())
                failure = Open();
            frames = 0;
            if (failure.empty())
                failure = Decode(restarts, frames);
        }
        std::lock_guard lock(mutex);
        error = failure;
        isOver = true;
        changed.notify_all();
    }

    bool Rewind() // fails for a single picture, which is then opened again
    {
        avcodec_flush_buffers(codec.get());
        return av_seek_frame(file.get(), stream, 0, AVSEEK_FLAG_BACKWARD) >= 0;
    }

    std::string Open()
    {
        AVFormatContext* context = nullptr;
        if (avformat_open_input(&context, path.c_str(), nullptr, nullptr) < 0)
            return "the file does not exist, or is no film";
        file.reset(context);
        if (std::string_view(context->iformat->name) == "tty") // FFmpeg opens any text file as this format
            return "it is a text file";
        if (avformat_find_stream_info(context, nullptr) < 0)
            return "it is damaged";
        const AVCodec* decoder = nullptr;
        stream = av_find_best_stream(context, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
        if (stream < 0 || !decoder)
            return "it has no video that this machine can decode";
        codec.reset(avcodec_alloc_context3(decoder));
        const AVCodecParameters& parameters = *context->streams[stream]->codecpar;
        codec->max_pixels = MostPixels;
        if (parameters.width <= 0 || parameters.height <= 0 || int64_t(parameters.width) * parameters.height > MostPixels)
            return "its picture is too large";
        if (avcodec_parameters_to_context(codec.get(), &parameters) < 0 || avcodec_open2(codec.get(), decoder, nullptr) < 0)
            return "it is damaged";
        return "";
    }

    // Decodes the film once, and counts its frames in `number`. Sets `number` to 0 if the film is no longer needed.
    std::string Decode(int restarts, int64_t& number)
    {
        const std::unique_ptr<AVPacket, FreeBy<av_packet_free>> packet(av_packet_alloc());
        const std::unique_ptr<AVFrame, FreeBy<av_frame_free>> frame(av_frame_alloc());
        const double unit = av_q2d(file->streams[stream]->time_base);
        const AVRational rate = av_guess_frame_rate(file.get(), file->streams[stream], nullptr);
        const double usual = rate.num > 0 ? av_q2d(av_inv_q(rate)) : 1 / 25.;
        int64_t start = AV_NOPTS_VALUE;
        for (;;) {
            const bool isAtEnd = av_read_frame(file.get(), packet.get()) < 0;
            if (!isAtEnd && packet->stream_index != stream) {
                av_packet_unref(packet.get());
                continue;
            }
            avcodec_send_packet(codec.get(), isAtEnd ? nullptr : packet.get()); // null: flush the remaining frames
            av_packet_unref(packet.get());
            while (avcodec_receive_frame(codec.get(), frame.get()) >= 0) {
                const int64_t stamp = frame->best_effort_timestamp;
                if (start == AV_NOPTS_VALUE)
                    start = stamp;
                Frame next;
                next.time = stamp != AV_NOPTS_VALUE ? (stamp - start) * unit : number * usual;
                next.duration = usual;
                next.number = number++;
                next.restarts = restarts;
                if (!Convert(*frame, next.picture))
                    return "one of its frames cannot be converted";
                if (!Deliver(std::move(next))) {
                    number = 0;
                    return "";
                }
            }
            if (isAtEnd)
                return number == 0 ? "it has no frames" : "";
        }
    }

    bool Convert(const AVFrame& frame, Bitmap& picture)
    {
        if (frame.width <= 0 || frame.height <= 0)
            return false;
        const double scale = std::min(1., double(LargestSide) / std::max(frame.width, frame.height));
        picture = Bitmap(std::max<int>(1, frame.width * scale), std::max<int>(1, frame.height * scale));
        scaler.reset(sws_getCachedContext(scaler.release(), frame.width, frame.height, static_cast<AVPixelFormat>(frame.format),
                                          picture.width, picture.height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
        uint8_t* const rows[4] = {picture.pixels.data()};
        const int lengths[4] = {picture.width * 4};
        if (!scaler || sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, lengths) <= 0)
            return false;
        picture = Upright(std::move(picture), frame);
        return true;
    }

    // Waits until there is room in the queue. Returns false if the film is no longer needed.
    bool Deliver(Frame frame)
    {
        std::unique_lock lock(mutex);
        changed.wait(lock, [&] { return isStopping || ready.size() < FramesAhead; });
        if (isStopping)
            return false;
        ready.push_back(std::move(frame));
        changed.notify_all();
        return true;
    }
};

const bool VideoDecoder::isCameraLive = true;

VideoDecoder::VideoDecoder(std::string path, bool loop) : m_Thread(std::make_unique<Thread>(std::move(path), loop)) {}
VideoDecoder::~VideoDecoder() = default;

const VideoDecoder::Frame* VideoDecoder::Next()
{
    std::unique_lock lock(m_Thread->mutex);
    if (Time::hasCustomSource)
        m_Thread->changed.wait(lock, [&] { return !m_Thread->ready.empty() || m_Thread->isOver; });
    return m_Thread->ready.empty() ? nullptr : &m_Thread->ready.front(); // stays valid, since only Take removes it
}

VideoDecoder::Frame VideoDecoder::Take()
{
    std::lock_guard lock(m_Thread->mutex);
    Frame frame = std::move(m_Thread->ready.front());
    m_Thread->ready.pop_front();
    m_Thread->changed.notify_all();
    return frame;
}

bool VideoDecoder::IsOver()
{
    std::lock_guard lock(m_Thread->mutex);
    return m_Thread->isOver && m_Thread->ready.empty();
}

std::string VideoDecoder::Error()
{
    std::lock_guard lock(m_Thread->mutex);
    return m_Thread->ready.empty() ? m_Thread->error : "";
}
}
