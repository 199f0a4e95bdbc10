#pragma once

// Measures the main thread's own work in a frame, however many other programs the machine runs. Without a GPU, most of a frame is spent
// inside the draw calls. They are left out, because a GPU does that work by itself. Compiling shaders and uploading meshes counts.
namespace bench {
void LeaveOutDrawing(); // from now on, if there is a window
double Worked();        // seconds of work so far
}
