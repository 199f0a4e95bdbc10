#include "engine/platform/Input.h"
#include "../core/Fixture.h"
#include "engine/platform/Device.h"
#include "engine/ui/Controls.h"
#include <SDL.h>

using namespace engine;

namespace {
struct InputFrames : CoreTest {
    struct InputRecorder : InputModule { // records the input that the interface gets
        static inline InputFrame frame;
        void Process() override { frame = EventSystem::input; }
    };
    InputFrames()
    {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1"); // as the program does
        SDL_InitSubSystem(SDL_INIT_EVENTS | SDL_INIT_GAMECONTROLLER);
        Display::Open({.title = "Input", .width = 960, .height = 540, .isHidden = true});
        Run();
        auto system = New<SceneObject>("Events");
        system->Add<EventSystem>();
        system->Add<InputRecorder>();
    }
    static void Key(SDL_Keycode key, bool isDown, bool isRepeat = false)
    {
        SDL_Event event{};
        event.key.type = isDown ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.sym = key;
        event.key.repeat = isRepeat;
        SDL_PushEvent(&event);
    }
    static void Finger(Uint32 type, int id, float x, float y)
    {
        SDL_Event event{};
        event.tfinger.type = type;
        event.tfinger.fingerId = id;
        event.tfinger.x = x;
        event.tfinger.y = y;
        SDL_PushEvent(&event);
    }
    static void Window(Uint8 what)
    {
        SDL_Event event{};
        event.window.type = SDL_WINDOWEVENT;
        event.window.event = what;
        SDL_PushEvent(&event);
    }
    std::string State(engine::Key key) // d: pressed, h: held, u: released
    {
        Run();
        return std::string(Input::Down(key) ? "d" : "") + (Input::Held(key) ? "h" : "") + (Input::Up(key) ? "u" : "");
    }
};
}

TEST_F(InputFrames, KeyPressAndReleaseEachLastOneFrame)
{
    Key(SDLK_x, true);
    EXPECT_EQ(State(engine::Key::X), "dh");
    Key(SDLK_x, true, true);
    EXPECT_EQ(State(engine::Key::X), "h");
    Key(SDLK_x, false);
    EXPECT_EQ(State(engine::Key::X), "u");
    Key(SDLK_x, true);
    Key(SDLK_x, false);
    EXPECT_EQ(State(engine::Key::X), "du"); // pressed and released between two frames
    Key(SDLK_RIGHT, true);
    Key(SDLK_RIGHT, false);
    Run();
    EXPECT_EQ(Input::Axis("Horizontal"), 1);
    Run();
    EXPECT_EQ(Input::Axis("Horizontal"), 0);
    EXPECT_THROW(Input::Down("nose"), Error);
}

TEST_F(InputFrames, ReturnKeySubmitsAndIsReleasedWhenFocusIsLost)
{
    Key(SDLK_RETURN, true);
    Run();
    EXPECT_TRUE(Input::Down("Submit") && Input::Down("south") && InputRecorder::frame.submit);
    Window(SDL_WINDOWEVENT_FOCUS_LOST);
    EXPECT_EQ(State(engine::Key::Return), "u"); // the real release will go to another window
}

TEST_F(InputFrames, QueuedTapsArriveOneByOne)
{
    std::string frames;
    Input::Tap("down"), Input::Tap("down"); // the network may deliver several at once
    for (int frame = 0; frame < 4; ++frame) {
        Run();
        frames += Input::Axis("Vertical") < 0 ? 'v' : '-';
    }
    EXPECT_EQ(frames, "v-v-");

    for (int tap = 0; tap < 1000; ++tap)
        Input::Tap("down");
    int moves = 0;
    for (int frame = 0; frame < 100; ++frame) {
        Run();
        moves += Input::Axis("Vertical") < 0;
    }
    EXPECT_LT(moves, 10) << "1000 taps at once must not block the menu";
}

TEST_F(InputFrames, TouchesArriveInDisplayCoordinates)
{
    Finger(SDL_FINGERDOWN, 7, .5f, .25f);
    Finger(SDL_FINGERUP, 7, .5f, .5f);
    Run();
    ASSERT_EQ(InputRecorder::frame.pointers.size(), 2u);
    EXPECT_LT(glm::distance(InputRecorder::frame.pointers[0].position, Vector2(960, 270)), 2); // of 1920 × 1080, y down
    EXPECT_EQ(InputRecorder::frame.pointers[1].change, InputFrame::Change::Up);
}

TEST_F(InputFrames, UnusedMousePointerIsHidden)
{
    for (const SDL_EventType use : {SDL_MOUSEMOTION, SDL_MOUSEBUTTONDOWN}) { // clicks count without movement
        SDL_Event event{use};
        SDL_PushEvent(&event);
        Run();
        EXPECT_EQ(SDL_ShowCursor(SDL_QUERY), SDL_ENABLE) << use;
        Run(40, .1);
        EXPECT_EQ(SDL_ShowCursor(SDL_QUERY), SDL_DISABLE) << use;
    }
}

TEST_F(InputFrames, KeysWriteTextInsteadOfActingWhileFieldIsEdited)
{
    auto field = New<SceneObject>("Field")->Add<InputField>();
    field->Select();
    ControlEvent event;
    field->OnSubmit(event);
    ASSERT_TRUE(InputField::Edited());
    Key(SDLK_a, true);
    SDL_Event text{};
    text.text.type = SDL_TEXTINPUT;
    std::strcpy(text.text.text, "ä");
    SDL_PushEvent(&text);
    EXPECT_EQ(State(engine::Key::A), "");
    EXPECT_EQ(InputRecorder::frame.typed, "ä");
    for (const SDL_Keycode end : {SDLK_RETURN, SDLK_KP_ENTER, SDLK_ESCAPE}) {
        Key(end, true);
        Run();
        EXPECT_EQ(InputRecorder::frame.typed, "\n") << SDL_GetKeyName(end);
    }
}

TEST_F(InputFrames, GamepadsActAsOne)
{
    Device::kind = Device::Kind::Television;
    const int one = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 6, 15, 0);
    const int two = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 6, 15, 0);
    ASSERT_GE(two, 0);
    Run(2);
    SDL_Joystick *first = SDL_JoystickOpen(one), *second = SDL_JoystickOpen(two);
    const auto press = [&](SDL_Joystick* pad, int value) { SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_A, value); };
    press(first, 1);
    Run();
    EXPECT_TRUE(Input::Down("south"));
    press(second, 1);
    Run();
    EXPECT_TRUE(Input::Held("south") && !Input::Down("south"));
    press(first, 0);
    Run();
    EXPECT_FALSE(Input::Up("south")); // the other pad still holds it
    press(second, 0);
    Run();
    EXPECT_TRUE(Input::Up("south"));
    SDL_JoystickSetVirtualAxis(first, SDL_CONTROLLER_AXIS_LEFTX, 32767);
    Run();
    EXPECT_NEAR(Input::Axis("Horizontal"), 1, .01f);
    SDL_JoystickClose(first);
    SDL_JoystickClose(second);
    SDL_JoystickDetachVirtual(two);
    SDL_JoystickDetachVirtual(one);
    Run(2);
}
