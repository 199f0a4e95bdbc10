#include "Animatic.h"
#include "engine/platform/Input.h"
#include <filesystem>
#include <fstream>

namespace Animatic {

// Films

REGISTER(RealTimeRender, ToggleRendering)

void RealTimeRender::OnFirstFrame()
{
    Time::SetSource([this, now = 0.]() mutable { return now += 1. / std::max(1, FrameRate); });
}

void RealTimeRender::OnDestroy() { Time::SetSource(nullptr); }

void RealTimeRender::OnAfterFrame()
{
    if (Input::Down(Key::F11))
        ToggleRendering(false);
    if (Time::frame == StartFramme)
        ToggleRendering(true);
    if (IsRendering)
        RenderFrame();
}

void RealTimeRender::ToggleRendering(bool force)
{
    IsRendering = force || !IsRendering;
    if (IsRendering)
        SetUp();
}

void RealTimeRender::SetUp()
{
    CurrentFrame = 1;
    const std::string name = SavePath + "/" + RenderName + "_";
    int number = 1;
    while (std::filesystem::exists(name + std::to_string(number)))
        ++number;
    m_RealRenderName = name + std::to_string(number);
    std::filesystem::create_directories(m_RealRenderName);
    m_StartedAt = Time::Precise();
}

void RealTimeRender::RenderFrame()
{
    const Ref<Camera> camera = object->Get<Camera>();
    const auto picture = New<RenderTexture>(ResWidth, ResHeight);
    const Ref<RenderTexture> target = std::exchange(camera->target, picture);
    camera->Render();
    camera->target = target;
    const Bytes png = picture->Read().ToPng();
    Destroy(picture);

    const std::string path = m_RealRenderName + Format("/Shot_{0:D4}.png", CurrentFrame);
    std::ofstream file(path, std::ios::binary);
    if (!file.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size())).flush()) {
        IsRendering = false;
        throw Error("'" + path + "' cannot be written");
    }
    Log::Write(LogKind::Log,
               AmountOfFrames > 0 ? Format("Fram {0} out of {1}", CurrentFrame, AmountOfFrames) : Format("Frame {0} done", CurrentFrame));
    ++CurrentFrame;
    if (AmountOfFrames == 0 || CurrentFrame <= AmountOfFrames)
        return;
    IsRendering = false;
    const auto hundredths = static_cast<int>((Time::Precise() - m_StartedAt) * 100);
    Log::Write(LogKind::Log, Format("The Render of {0} Frames took:  :{1:00}:{2:00}:{3:00}", CurrentFrame - 1, hundredths / 6000 % 60,
                                    hundredths / 100 % 60, hundredths % 100));
}

// Controllers of objects in a film

REGISTER(FOVController)
void FOVController::OnAfterFrame()
{
    if (FOVInfo)
        object->Get<Camera>()->fieldOfView = FOVInfo->transform().Position().y;
}

REGISTER(AnimaticPropController)
void AnimaticPropController::OnFrame()
{
    if (const PropSequence* due = m_Sequence.Due())
        object->Get<Renderer>()->SetEnabled(due->State == PropSequence::EState::show);
}

REGISTER(ParticleController)
void ParticleController::OnFrame()
{
    if (m_FrameNumber)
        m_FrameNumber->SetText(std::to_string(Time::frame));
    const ParticleSequence* due = m_Sequence.Due();
    if (!due)
        return;
    const auto particles = object->Get<ParticleSystem>();
    due->State == ParticleSequence::EState::Play ? particles->Play() : particles->Stop();
}
}
