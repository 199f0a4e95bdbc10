// A phone has fingers and nothing else: they arrive by page.js.
#include "engine/platform/Input.h"

namespace engine {
bool Input::Down(Key) { return false; }
bool Input::Held(Key) { return false; }
bool Input::Up(Key) { return false; }
bool Input::Down(std::string_view) { return false; }
bool Input::Held(std::string_view) { return false; }
bool Input::Up(std::string_view) { return false; }
float Input::Axis(std::string_view) { return 0; }
void Input::Tap(std::string_view) {}
void Input::BeginFrame() {}
}
