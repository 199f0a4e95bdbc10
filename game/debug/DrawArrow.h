#pragma once
#include "engine/render/Graphics.h"

using namespace engine;

// Arrows in the level, for a frame.
struct DrawArrow {
    static void ForGizmo(Vector3 pos, Vector3 direction, float arrowHeadLength = .25f, float arrowHeadAngle = 20, Color color = {})
    {
        Graphics::DebugLine(pos, pos + direction, color);
        const Quaternion along = LookRotation(direction);
        for (const Vector3& axis : {Right, Up})
            for (const float angle : {arrowHeadAngle, -arrowHeadAngle})
                Graphics::DebugLine(pos + direction, pos + direction + along * AngleAxis(angle, axis) * -Forward * arrowHeadLength, color);
    }
};
