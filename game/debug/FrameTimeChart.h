#pragma once
#include "engine/render/Display.h"
#include "engine/ui/Painter.h"
#include "game/foundation/BRMonoBehaviour.h"

// The last frames as bars along the foot of the screen: green kept 60 a second, magenta 30, red not even those.
class FrameTimeChart : public BRGameObject {
public:
    void OnCreate() override;
    void OnEnable() override { Display::onDrawOver.Add(this, &FrameTimeChart::Draw); }
    void OnDisable() override { Display::onDrawOver.Remove(this, &FrameTimeChart::Draw); }
    void OnFrame() override;

    static Color ColorOf(float milliseconds);

private:
    void Draw();

    int maxUnscaledDeltaTime = 100; // milliseconds; longer ones are cut
    int widthX = 4;                 // pixels of a bar
    float scaleY = .0006f;          // of the screen's height, for a millisecond

    std::vector<float> buffer; // milliseconds, a ring
    size_t index = 0;          // of the newest
    Painter m_Painter;

    CLASS(FrameTimeChart, BRGameObject, maxUnscaledDeltaTime, widthX, scaleY)
};
