#include "FrameTimeChart.h"
#include "engine/render/Display.h"

REGISTER(FrameTimeChart)

Color FrameTimeChart::ColorOf(float milliseconds)
{
    constexpr float fps60 = 17.166666f, fps30 = 33.833332f; // milliseconds, with some tolerance
    return milliseconds < fps60 ? Color(0, 1, 0) : milliseconds < fps30 ? Color(1, 0, 1) : Color(1, 0, 0);
}

void FrameTimeChart::OnCreate()
{
    BRGameObject::OnCreate();
    buffer.resize(static_cast<size_t>(Display::size.x) / widthX);
}

void FrameTimeChart::OnFrame()
{
    index = (index + 1) % buffer.size();
    buffer[index] = std::min(Time::realDelta * 1000, static_cast<float>(maxUnscaledDeltaTime));
}

void FrameTimeChart::Draw()
{
    m_Painter.Clear();
    const Vector2 screen = Display::size;
    const float width = screen.x / buffer.size();
    for (size_t i = 0; i < buffer.size(); ++i) {
        const float time = buffer[(index + 1 + i) % buffer.size()];
        const Color color = ColorOf(time);
        m_Painter.Box(DrawContext(), {i * width, 0, width, time * scaleY * screen.y}, 0, color, color);
    }
    m_Painter.Draw(Graphics::PixelsUp());
}
