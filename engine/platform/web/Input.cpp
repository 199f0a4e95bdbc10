// In the browser, a phone's only key is Back, which page.js reports. Touches go directly to the UI, see `PageTouch`.
#include "engine/platform/Input.h"
#include "Page.h"

static bool isBackComing = false, isBackDown = false;

namespace engine {
bool Input::Down(Key key) { return key == Key::Escape && isBackDown; }
bool Input::Held(Key) { return false; }
bool Input::Up(Key) { return false; }
bool Input::Down(std::string_view) { return false; }
bool Input::Held(std::string_view) { return false; }
bool Input::Up(std::string_view) { return false; }
float Input::Axis(std::string_view) { return 0; }
void Input::Tap(std::string_view) {}
void Input::BeginFrame() { isBackDown = std::exchange(isBackComing, false); }
}

extern "C" {
FOR_PAGE(back) void PageBack() { isBackComing = true; }
}
