#include "Script.h"
#include "Device.h"
#include "engine/data/Track.h"
#include "engine/net/Link.h"
#include "engine/render/Display.h"
#include "engine/ui/Widgets.h"
#include "Installation.h"
#include "Program.h"
#include <SDL.h>
#include <unistd.h>

namespace engine {
constexpr float DefaultTimeout = 30; // seconds for a widget to become ready

namespace {
void SendFinger(Uint32 type, Vector2 onPicture)
{
    // Invert Display::FromWindow, which only scales and shifts.
    const Vector2 zero = Display::FromWindow({0, 0}), unit = (Display::FromWindow({1000, 1000}) - zero) / 1000.f;
    int width = 1, height = 1;
    SDL_GetWindowSize(Display::Window(), &width, &height);
    SDL_Event event{};
    event.tfinger.type = type;
    event.tfinger.touchId = 1;
    event.tfinger.x = (onPicture.x - zero.x) / unit.x / width;
    event.tfinger.y = (Display::size.y - onPicture.y - zero.y) / unit.y / height;
    SDL_PushEvent(&event);
}

void SendButton(Uint32 type, SDL_GameControllerButton button)
{
    SDL_Event event{};
    event.cbutton.type = type;
    event.cbutton.button = button;
    SDL_PushEvent(&event);
}

void SendKey(Uint32 type, SDL_Keycode key)
{
    SDL_Event event{};
    event.key.type = type;
    event.key.keysym.sym = key;
    SDL_PushEvent(&event);
}

// Scripts signal each other through files: all programs of a party run in the same folder.
std::string MessageFile(const std::string& words) { return words + ".said"; }

void SaveScreenshot(const std::string& file)
{
    const Bytes picture = Display::Screenshot().ToPng();
    if (!WriteFileAtomically(file, {reinterpret_cast<const char*>(picture.data()), picture.size()}))
        throw Error("'" + file + "' cannot be written");
}

SDL_GameControllerButton PadButton(std::string_view name)
{
    constexpr std::pair<std::string_view, SDL_GameControllerButton> buttons[] = {
        {"south", SDL_CONTROLLER_BUTTON_A},          {"east", SDL_CONTROLLER_BUTTON_B},
        {"west", SDL_CONTROLLER_BUTTON_X},           {"north", SDL_CONTROLLER_BUTTON_Y},
        {"left", SDL_CONTROLLER_BUTTON_DPAD_LEFT},   {"right", SDL_CONTROLLER_BUTTON_DPAD_RIGHT},
        {"up", SDL_CONTROLLER_BUTTON_DPAD_UP},       {"down", SDL_CONTROLLER_BUTTON_DPAD_DOWN},
        {"options", SDL_CONTROLLER_BUTTON_START},    {"l1", SDL_CONTROLLER_BUTTON_LEFTSHOULDER},
        {"r1", SDL_CONTROLLER_BUTTON_RIGHTSHOULDER},
    };
    for (const auto& [known, button] : buttons)
        if (known == name)
            return button;
    return SDL_CONTROLLER_BUTTON_INVALID;
}
}

const std::string& Script::Step::Word(size_t index) const
{
    if (index >= words.size())
        throw Error("the step needs another word");
    return words[index];
}
float Script::Step::Number(size_t index, float otherwise) const
{
    if (index >= words.size())
        return otherwise;
    if (const auto number = ParseNumber(words[index]))
        return *number;
    throw Error("'" + words[index] + "' is not a number");
}

void Script::Start(const std::string& file)
{
    const auto holder = New<SceneObject>("Script");
    holder->SurviveScenes();
    const Ref<Script> script = holder->Add<Script>();
    script->Read(file);
    Log::lines.Add([script](const LogLine& line) {
        if (line.kind == LogKind::Exception && !Program::HasFailed())
            script->Fail("the game threw an exception");
    });
    script->StartRoutine(script->RunCR());
}

void Script::Read(const std::string& file)
{
    m_File = file;
    const auto text = ReadFile(file);
    if (!text)
        throw Error("there is no script '" + file + "'");
    int line = 0;
    for (size_t at = 0; at < text->size();) {
        const size_t end = std::min(text->find('\n', at), text->size());
        ++line;
        Step step{line, {}};
        for (std::string_view word : SplitWords(std::string_view(*text).substr(at, end - at))) {
            if (word.starts_with('#'))
                break;
            step.words.emplace_back(word);
        }
        if (!step.words.empty())
            m_Steps.push_back(std::move(step));
        at = end + 1;
    }
}

void Script::Fail(const std::string& reason) { Program::Fail(m_File + ":" + std::to_string(m_Line) + ": " + reason); }

Routine Script::RunCR()
{
    for (size_t i = 0; i < m_Steps.size() && !Program::HasFailed(); ++i) {
        m_Line = m_Steps[i].line;
        try {
            co_await DoCR(m_Steps[i]);
        } catch (const Error& error) {
            Fail(error.what());
        }
    }
}

Routine Script::DoCR(Step step)
{
    const std::string& what = step.Word(0);
    if (what == "tap")
        co_await PressCR(step.Word(1), .05f);
    else if (what == "hold")
        co_await PressCR(step.Word(1), step.Number(2, 1));
    else if (what == "swipe")
        co_await SwipeCR(step.Word(1), {step.Number(2, 0), step.Number(3, 0)});
    else if (what == "mash")
        co_await MashCR(step.Word(1), step.Number(2, DefaultTimeout), step.Number(3, .3f), step.words.size() > 4 ? step.Word(4) : "");
    else if (what == "always")
        StartRoutine(MashCR(step.Word(1), std::numeric_limits<float>::infinity(), step.Number(2, .3f), ""));
    else if (what == "see")
        co_await SeeCR(step.Word(1), step.Number(2, DefaultTimeout), true);
    else if (what == "gone")
        co_await SeeCR(step.Word(1), step.Number(2, DefaultTimeout), false);
    else if (what == "say") {
        if (!WriteFileAtomically(MessageFile(step.Word(1)), ""))
            throw Error("the message cannot be written to this folder");
    } else if (what == "hear")
        co_await HearCR(step.Word(1), step.Number(2, DefaultTimeout));
    else if (what == "type")
        co_await TypeCR(step.Word(1), step.Word(2));
    else if (what == "wait")
        co_await RealSeconds(step.Number(1, 1));
    else if (what == "device")
        co_await DeviceCR(step);
    else if (what == "shot")
        SaveScreenshot(step.Word(1));
    else if (what == "film")
        StartRoutine(FilmCR(step.Word(1), step.Number(2, 3)));
    else if (what == "quit")
        Frame::Close();
    else if (what == "pad") {
        const SDL_GameControllerButton button = PadButton(step.Word(1));
        if (button == SDL_CONTROLLER_BUTTON_INVALID)
            throw Error("a gamepad has no button '" + step.Word(1) + "'");
        SendButton(SDL_CONTROLLERBUTTONDOWN, button);
        co_await RealSeconds(step.Number(2, .05f));
        SendButton(SDL_CONTROLLERBUTTONUP, button);
        co_await NextFrame();
    } else if (what == "key") {
        const SDL_Keycode key = SDL_GetKeyFromName(step.Word(1).c_str());
        if (key == SDLK_UNKNOWN)
            throw Error("there is no key '" + step.Word(1) + "'");
        SendKey(SDL_KEYDOWN, key);
        co_await RealSeconds(.05f);
        SendKey(SDL_KEYUP, key);
        co_await NextFrame();
    } else
        throw Error("there is no step '" + what + "'");
}

Routine Script::HearCR(std::string words, float seconds)
{
    const double end = Time::real + seconds;
    while (access(MessageFile(words).c_str(), F_OK) != 0) {
        if (Time::real > end)
            throw Error("nobody has said '" + words + "'");
        co_await NextFrame();
    }
}

Routine Script::PressCR(std::string name, float seconds)
{
    const double end = Time::real + DefaultTimeout;
    for (std::string reason; !(reason = Widgets::WhyNotPressable(name)).empty();) {
        if (Time::real > end)
            throw Error(reason);
        co_await NextFrame();
    }
    const Vector2 middle = Widgets::CenterOf(*Widgets::Find(name));
    SendFinger(SDL_FINGERDOWN, middle);
    for (const double letGo = Time::real + seconds; Time::real < letGo && Widgets::IsVisible(name);)
        co_await NextFrame();
    SendFinger(SDL_FINGERUP, middle);
    co_await NextFrame();
}

// The finger stops before it lifts, so that the swiped content stays there.
Routine Script::SwipeCR(std::string name, Vector2 way)
{
    co_await SeeCR(name, DefaultTimeout, true);
    constexpr int parts = 10;
    const Vector2 start = Widgets::CenterOf(*Widgets::Find(name));
    SendFinger(SDL_FINGERDOWN, start);
    for (int i = 1; i <= parts; ++i) {
        co_await NextFrame();
        SendFinger(SDL_FINGERMOTION, start + way * (1.f * i / parts));
    }
    co_await RealSeconds(.3f);
    SendFinger(SDL_FINGERUP, start + way);
    co_await NextFrame();
}

Routine Script::MashCR(std::string name, float seconds, float every, std::string until)
{
    const double end = Time::real + seconds;
    while (Time::real < end) {
        if (!until.empty() && Widgets::IsVisible(until))
            co_return;
        if (Widgets::WhyNotPressable(name).empty()) {
            co_await PressCR(name, every / 2);
            co_await RealSeconds(every / 2);
        } else
            co_await NextFrame();
    }
    if (!until.empty())
        throw Error("'" + until + "' has not appeared");
}

Routine Script::FilmCR(std::string name, float every)
{
    for (int number = 1000;; ++number) { // from 1000, so that file names sort in order
        SaveScreenshot(name + " " + std::to_string(number) + ".png");
        co_await RealSeconds(every);
    }
}

Routine Script::SeeCR(std::string name, float seconds, bool isThere)
{
    const double end = Time::real + seconds;
    while (Widgets::IsVisible(name) != isThere) {
        if (Time::real > end)
            throw Error("'" + name + (isThere ? "' is not on the screen" : "' is still on the screen"));
        co_await NextFrame();
    }
}

Routine Script::TypeCR(std::string name, std::string text)
{
    co_await PressCR(name, .05f);
    for (size_t at = 0; at < text.size();) {
        SDL_Event event{};
        event.text.type = SDL_TEXTINPUT;
        size_t count = 0; // never split a UTF-8 character
        do
            event.text.text[count++] = text[at++];
        while (at < text.size() && (text[at] & 0xc0) == 0x80 && count + 1 < sizeof event.text.text);
        SDL_PushEvent(&event);
    }
    SendKey(SDL_KEYDOWN, SDLK_RETURN);
    SendKey(SDL_KEYUP, SDLK_RETURN);
    co_await NextFrame();
}

Routine Script::DeviceCR(Step step)
{
    const std::string& what = step.Word(1);
    if (what == "away") {
        Device::Pause(true);
        if (step.words.size() > 2 && !ParseNumber(step.words[2]))
            co_await HearCR(step.words[2], step.Number(3, DefaultTimeout));
        else
            co_await RealSeconds(step.Number(2, 1));
        Device::Pause(false);
    } else if (what == "offline") {
        Device::reachability = Device::Reachability::None;
        Link::isBlocked = true;
        co_await RealSeconds(step.Number(2, 1));
        Link::isBlocked = false;
        Device::reachability = Device::Reachability::Local;
    } else if (what == "insets") { // left, top, right, bottom
        const float left = step.Number(2, 0), top = step.Number(3, 0), right = step.Number(4, 0), bottom = step.Number(5, 0);
        Device::safeArea = {left, bottom, Display::size.x - left - right, Display::size.y - top - bottom};
    } else
        throw Error("there is no step 'device " + what + "'");
}
}
