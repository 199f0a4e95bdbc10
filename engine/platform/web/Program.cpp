// The game as a web page. The browser owns the main loop, and reports every event by a call.
#include "engine/platform/Program.h"
#include "engine/audio/Audio.h"
#include "engine/core/Core.h"
#include "engine/data/Files.h"
#include "engine/net/Link.h"
#include "engine/platform/CameraTexture.h"
#include "engine/platform/Device.h"
#include "engine/render/Display.h"
#include "engine/render/Gl.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Events.h"
#include "engine/ui/Widgets.h"
#include "Page.h"

extern "C" int __main_argc_argv(int, char**); // the compiler's name for main

namespace engine {
static std::string answer;

std::string Page::TakeAnswer() { return std::exchange(answer, {}); }
char* Page::Buffer(int length)
{
    answer.resize(length);
    return answer.data();
}
std::string Page::Fact(std::string_view name)
{
    Page_fact(name.data(), name.size());
    return TakeAnswer();
}

static bool hasFailed = false;
bool Program::HasFailed() { return hasFailed; }
void Program::Fail(const std::string& reason)
{
    Log::Write(LogKind::Error, reason);
    hasFailed = true;
}

int Program::Run(const Options&, const std::function<void()>& begin)
{
    Device::kind = Device::Kind::Phone;
    Device::system = "Browser";
    Device::model = Page::Fact("model");
    Device::canVibrate = Page::Fact("vibrates") == "yes";
    Display::frameRate = 30;
    hostAddress = Page::Fact("host");
    port = std::atoi(Page::Fact("port").c_str());
    Audio::Open(Audio::Output::Device);
    gl::EnsureContext(); // or the first frame would draw nothing, not even the page's colour
    hasFailed = !Guard(nullptr, "Program", begin);
    return hasFailed;
}

// Shows the phone's keyboard while a text field is edited.
static void FollowField()
{
    static Ref<InputField> shown;
    const Ref<InputField> edited = InputField::Edited();
    if (edited == shown)
        return;
    shown = edited;
    if (edited)
        Page_edit(edited->text.data(), edited->text.size());
    else
        Page_edit(nullptr, -1);
}

static void FollowBack()
{
    static bool isKept = false;
    if (Device::handlesBack != std::exchange(isKept, Device::handlesBack))
        Page_handleBack(isKept);
}
}

using namespace engine;

extern "C" {
FOR_PAGE(buffer) char* PageBuffer(int length) { return Page::Buffer(length); }

FOR_PAGE(begin) void PageBegin()
{
    char program[] = "bananas", role[] = "phone", option[] = "--camera", camera[] = "camera";
    char* words[] = {program, role, option, camera, nullptr};
    __main_argc_argv(4, words);
}

FOR_PAGE(frame) void PageFrame()
{
    Frame::Run();
    FollowField();
    FollowBack();
}

// In pixels; the insets are what notches and rounded corners cover, from the left, top, right and bottom.
FOR_PAGE(resize) void PageResize(int width, int height, float ratio, float left, float top, float right, float bottom)
{
    Display::size = Device::screen = Vector2(width, height);
    Device::safeArea = {left, bottom, width - left - right, height - top - bottom};
    constexpr float pointsPerInch = 150; // roughly, for phones and tablets; browsers don't report it
    Device::dpi = pointsPerInch * ratio;
    Display::WindowChanged();
}

FOR_PAGE(touch) void PageTouch(int change, int finger, float x, float y)
{
    EventSystem::input.pointers.push_back({static_cast<InputFrame::Change>(change), finger, {x, y}});
}

FOR_PAGE(typed) void PageTyped(bool isDone)
{
    EventSystem::input.newText = Page::TakeAnswer();
    if (isDone)
        EventSystem::input.typed += '\n';
}

// For tests: the position on the canvas where a finger would press the widget of that name ("x y"), or the reason why it could not.
FOR_PAGE(find) const char* PageFind()
{
    static std::string found;
    const std::string name = Page::TakeAnswer();
    found = Widgets::WhyNotPressable(name);
    if (found.empty()) {
        const Vector2 middle = Widgets::CenterOf(*Widgets::Find(name));
        found = Format("{0} {1}", middle.x, Display::size.y - middle.y);
    }
    return found.c_str();
}

FOR_PAGE(pause) void PagePause(bool isAway) { Device::Pause(isAway); }
FOR_PAGE(reach) void PageReach(bool isThere) { Device::reachability = isThere ? Device::Reachability::Local : Device::Reachability::None; }
}
