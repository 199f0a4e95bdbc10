#pragma once
#include "engine/render/Display.h"
#include "engine/ui/Painter.h"
#include "game/foundation/BRMonoBehaviour.h"

// Draws the latest frame times as bars along the bottom of the screen: green for 60 frames per second, magenta for 30, red for fewer.
class FrameTimeChart : public BRGameObject {
public:
    void OnCreate() override;
    void OnEnable() override { Display::onDrawOver.Add(this, &FrameTimeChart::Draw); }
    void OnDisable() override { Display::onDrawOver.Remove(this, &FrameTimeChart::Draw); }
    void OnFrame() override;

    static Color ColorOf(float milliseconds);

private:
    void Draw();

    int maxUnscaledDeltaTime = 100; // milliseconds; longer bars are clipped
    int widthX = 4;                 // width of a bar in pixels
    float scaleY = .0006f;          // share of the screen height per millisecond

    std::vector<float> buffer; // ring buffer, milliseconds
    size_t index = 0;          // of the newest frame
    Painter m_Painter;

    CLASS(FrameTimeChart, BRGameObject, maxUnscaledDeltaTime, widthX, scaleY)
};
