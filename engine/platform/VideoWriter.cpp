#include "VideoWriter.h"
#include <filesystem>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

namespace engine {
static void Check(int result, const char* problem)
{
    if (result < 0)
        throw Error(std::string("the film cannot be written: ") + problem);
}

VideoWriter::VideoWriter(const std::string& path, int width, int height, int frameRate) : m_Path(path), m_Unfinished(path + ".new")
{
    av_log_set_level(AV_LOG_ERROR);
    const AVCodec* codec = avcodec_find_encoder_by_name("libx264");
    if (!codec)
        throw Error("the film cannot be written: libavcodec has no encoder libx264");
    m_Codec = avcodec_alloc_context3(codec);
    m_Codec->width = width;
    m_Codec->height = height;
    m_Codec->time_base = {1, frameRate};
    m_Codec->framerate = {frameRate, 1};
    m_Codec->pix_fmt = AV_PIX_FMT_YUV420P;
    m_Codec->thread_count = 1; // several films are encoded in parallel
    m_Codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    av_opt_set(m_Codec->priv_data, "preset", "fast", 0);
    av_opt_set(m_Codec->priv_data, "crf", "26", 0);
    m_Codec->rc_max_rate = 900'000; // bits per second, reached when a lot moves
    m_Codec->rc_buffer_size = 2 * m_Codec->rc_max_rate;
    Check(avcodec_open2(m_Codec, codec, nullptr), "the encoder does not start");

    Check(avformat_alloc_output_context2(&m_File, nullptr, "mp4", nullptr), "libavformat cannot write MP4 files");
    AVStream* const stream = avformat_new_stream(m_File, nullptr);
    stream->time_base = m_Codec->time_base;
    Check(avcodec_parameters_from_context(stream->codecpar, m_Codec), "the encoder's settings are refused");
    Check(avio_open(&m_File->pb, m_Unfinished.c_str(), AVIO_FLAG_WRITE), "the file cannot be created");
    Check(avformat_write_header(m_File, nullptr), "the header cannot be written");

    m_Packet = av_packet_alloc();
    m_Frame = av_frame_alloc();
    m_Frame->format = m_Codec->pix_fmt;
    m_Frame->width = width;
    m_Frame->height = height;
    m_Frame->pts = 0;
    Check(av_frame_get_buffer(m_Frame, 0), "there is not enough memory");
}

VideoWriter::~VideoWriter()
{
    sws_freeContext(m_Scaler);
    av_packet_free(&m_Packet);
    av_frame_free(&m_Frame);
    avcodec_free_context(&m_Codec);
    if (m_File)
        avio_closep(&m_File->pb);
    avformat_free_context(m_File);
    std::error_code error;
    std::filesystem::remove(m_Unfinished, error);
}

void VideoWriter::Add(const Bitmap& picture)
{
    Check(av_frame_make_writable(m_Frame), "there is not enough memory");
    m_Scaler = sws_getCachedContext(m_Scaler, picture.width, picture.height, AV_PIX_FMT_RGBA, m_Frame->width, m_Frame->height,
                                    AV_PIX_FMT_YUV420P, SWS_AREA, nullptr, nullptr, nullptr);
    const uint8_t* const rows[] = {picture.pixels.data()};
    const int lengths[] = {picture.width * 4};
    Check(sws_scale(m_Scaler, rows, lengths, 0, picture.height, m_Frame->data, m_Frame->linesize), "a frame cannot be scaled");
    Send(m_Frame);
    ++m_Frame->pts;
}

void VideoWriter::Send(const AVFrame* frame)
{
    Check(avcodec_send_frame(m_Codec, frame), "a frame cannot be encoded");
    while (avcodec_receive_packet(m_Codec, m_Packet) >= 0) {
        m_Packet->duration = 1; // otherwise the last frame would have none, and a film of one frame could not be read
        av_packet_rescale_ts(m_Packet, m_Codec->time_base, m_File->streams[0]->time_base);
        Check(av_interleaved_write_frame(m_File, m_Packet), "is the disk full?");
    }
}

void VideoWriter::End()
{
    Send(nullptr);
    Check(av_write_trailer(m_File), "is the disk full?");
    Check(avio_closep(&m_File->pb), "is the disk full?");
    std::filesystem::rename(m_Unfinished, m_Path);
}
}
