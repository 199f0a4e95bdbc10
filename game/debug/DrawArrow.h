#pragma once
#include "engine/render/Graphics.h"

using namespace engine;

// Draws debug arrows in the level, for one frame or longer.
struct DrawArrow {
    static void ForGizmo(Vector3 pos, Vector3 direction, float arrowHeadLength = .25f, float arrowHeadAngle = 20, Color color = {},
                         float seconds = 0)
    {
        Graphics::DebugLine(pos, pos + direction, color, seconds);
        const Quaternion along = LookRotation(direction);
        for (const Vector3& axis : {Right, Up})
            for (const float angle : {arrowHeadAngle, -arrowHeadAngle})
                Graphics::DebugLine(pos + direction, pos + direction + along * AngleAxis(angle, axis) * -Forward * arrowHeadLength, color,
                                    seconds);
    }
};
