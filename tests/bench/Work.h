#pragma once

// What the main thread does in a frame, however many other programs the machine runs. Without a graphics card most of a frame is spent
// inside the calls that draw: they are left out, as a card does that by itself. Making shaders and handing meshes over counts.
namespace bench {
void LeaveOutDrawing(); // from now on, when there is a window
double Worked();        // seconds so far
}
