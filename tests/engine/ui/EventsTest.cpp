#include "CanvasTest.h"
#include <sstream>

using namespace engine;

namespace {
std::string heard;

// Records the events that reach its object.
struct Listener : Component,
                  PointerDownHandler,
                  PointerUpHandler,
                  ClickHandler,
                  SelectHandler,
                  DeselectHandler,
                  MoveHandler,
                  SubmitHandler,
                  CancelHandler {
    std::function<void(const std::string&)> act;

    void Say(const std::string& what)
    {
        heard += (heard.empty() ? "" : " ") + what + object->name;
        if (act)
            act(what);
    }
    void OnPointerDown(PointerEvent&) override { Say("down"); }
    void OnPointerUp(PointerEvent&) override { Say("up"); }
    void OnClick(PointerEvent&) override { Say("click"); }
    void OnSelect(ControlEvent&) override { Say("select"); }
    void OnDeselect(ControlEvent&) override { Say("leave"); }
    void OnMove(MoveEvent&) override { Say("move"); }
    void OnSubmit(ControlEvent&) override { Say("submit"); }
    void OnCancel(ControlEvent&) override { Say("cancel"); }
};
struct Dragged : Component, DragBeginHandler, DragHandler, DragEndHandler {
    void OnDragBegin(PointerEvent&) override { heard += " begin" + object->name; }
    void OnDrag(PointerEvent&) override { heard += " drag" + object->name; }
    void OnDragEnd(PointerEvent&) override { heard += " end" + object->name; }
};
struct UpdateEventUser : Component, UpdateSelectedHandler {
    void OnUpdateSelected(ControlEvent& event) override { event.used = true; }
};
}

// A and B side by side, C below them, and a list L with D in it.
struct Events : CanvasTest {
    Ref<SceneObject> system = New<SceneObject>("System");
    Ref<Listener> a = Control("A", {100, 600, 200, 100}), b = Control("B", {400, 600, 200, 100}), c = Control("C", {100, 300, 200, 100});
    Ref<Rectangle> list = At({1000, 100, 400, 800}, "L");
    Ref<Listener> d = Control("D", {50, 50, 200, 100}, list);

    Events()
    {
        system->Add<EventSystem>();
        system->Add<InputModule>();
        list->object->Add<Dragged>();
        heard.clear();
    }
    ~Events() override { Destroy(system); }

    Ref<Listener> Control(std::string name, Rect place, Ref<Transform> parent = nullptr)
    {
        const auto object = At(place, name, parent)->object;
        object->Add<Image>();
        object->Add<Selectable>();
        return object->Add<Listener>();
    }

    // One word per frame: `d200,650` puts a finger down at that position, `m` moves it, `u` lifts it, and `D`, `M` and `U` are a second
    // finger. The gamepad moves with `^`, `_`, `<` and `>`, submits with `!`, cancels with `?` and does nothing with `.`.
    void Play(const std::string& script)
    {
        std::istringstream words(script);
        for (std::string word; words >> word;) {
            InputFrame& input = EventSystem::input;
            const char kind = word[0];
            if (std::isalpha(kind)) {
                const float x = std::stof(word.substr(1)), y = std::stof(word.substr(word.find(',') + 1));
                const int lower = std::tolower(kind);
                input.pointers.push_back({lower == 'd'   ? InputFrame::Change::Down
                                          : lower == 'm' ? InputFrame::Change::Move
                                                         : InputFrame::Change::Up,
                                          std::isupper(kind) ? 2 : 1,
                                          {x, Display::size.y - y}});
            }
            input.move = {kind == '>' ? 1.f : kind == '<' ? -1.f : 0.f, kind == '^' ? 1.f : kind == '_' ? -1.f : 0.f};
            input.submit = kind == '!';
            input.cancel = kind == '?';
            EventSystem::Update();
        }
    }
};

TEST_F(Events, TouchesAndGamepadCauseExpectedEvents)
{
    const struct {
        const char *script, *calls;
    } cases[] = {
        {"d200,650 u200,650", "selectA downA upA clickA"},
        {"d200,650 m500,650 u500,650", "downA upA"},                 // released elsewhere
        {"d200,650 m205,655 u205,655", "downA upA clickA"},          // a finger always moves a little
        {"d200,650 D500,650 U500,650 u200,650", "downA upA clickA"}, // only one finger counts
        {"d700,50 D200,650 U200,650 u700,50", "downA upA clickA"},   // a finger that presses nothing does not count
        {"d1100,200 m1100,205 m1100,240 m1100,300 u1100,300",
         "leaveA selectD downD upD beginL dragL dragL endL"},  // the press becomes a scroll
        {"d1100,200 m1120,205 u1120,205", "downD upD clickD"}, // a thumb rolls a little
        {"d50,50 u50,50", ""},                                 // beside all controls: the selection stays
        {"d200,650 u200,650 > > . >",
         "leaveD selectA downA upA clickA moveA leaveA selectB moveB leaveB selectD"}, // held: no repeat for half a second
        {"< ^", "moveD leaveD selectC moveC leaveC selectA"},
        {"! ?", "submitA cancelA"},
    };
    for (const auto& [script, calls] : cases) {
        heard.clear();
        Play(script);
        EXPECT_EQ(heard, calls) << script;
    }
}

TEST_F(Events, DoubleTapDoesNotClickControlThatJustAppeared)
{
    struct Opener : Component, ClickHandler {
        Ref<SceneObject> opens;
        void OnClick(PointerEvent&) override { opens->SetActive(true); }
    };
    const Ref<Listener> opened = Control("O", {100, 600, 200, 100});
    opened->object->SetActive(false);
    a->object->Add<Opener>()->opens = opened->object;
    Play("d200,650 u200,650");
    Time::real += .2;
    Play("d205,650 u205,650");
    Time::real += .2;
    Play("d200,650 u200,650");
    EXPECT_EQ(heard, "selectA downA upA clickA leaveA selectO downO upO downO upO")
        << "neither the second nor the third tap may click the new control";
    Time::real += .5;
    heard.clear();
    Play("d200,650 u200,650");
    EXPECT_EQ(heard, "downO upO clickO");
}

TEST_F(Events, PalmOnListDoesNotBlockButtons)
{
    list->object->Add<Image>();
    Play("d1300,800 D200,650 U200,650 u1300,800");
    EXPECT_EQ(heard, "selectA downA upA clickA");
}

TEST_F(Events, MoveAcrossScrollDirectionStillClicks)
{
    list->object->Add<ScrollView>()->content = At({0, 0, 1000, 800}, "Content", list);
    Play("d1100,200 m1105,245 u1105,245");
    EXPECT_EQ(heard, "selectD downD upD clickD");
}

TEST_F(Events, CoverBlocksTouchesUnlessItLetsThemThrough)
{
    const auto above = At({0, 0, 1920, 1080}, "Cover");
    const auto cover = above->object->Add<Image>();
    const auto group = above->object->Add<WidgetGroup>();
    Play("d200,650 u200,650");
    EXPECT_EQ(heard, "");
    group->blocksPointer = false;
    Play("d200,650 u200,650");
    EXPECT_EQ(heard, "selectA downA upA clickA");
    group->blocksPointer = true;
    cover->blocksPointer = false;
    heard.clear();
    Play("d200,650 u200,650");
    EXPECT_EQ(heard, "downA upA clickA");
}

TEST_F(Events, ButtonIsAlsoPressedOnItsLip)
{
    a->object->Get<Image>()->lip = 60;
    Play("d200,545 u200,545 d200,535 u200,535");
    EXPECT_EQ(heard, "selectA downA upA clickA");
}

TEST_F(Events, MirroredSliderFillsFromRightToLeft)
{
    const Ref<SceneObject> object = At({100, 50, 200, 50}, "Slider")->object;
    object->Add<Image>();
    const Ref<Slider> slider = object->Add<Slider>();
    for (const bool isMirrored : {false, true}) {
        object->transform().SetLocalScale({isMirrored ? -1 : 1, 1, 1});
        Play("d260,75 u260,75");
        EXPECT_NEAR(slider->value, isMirrored ? .2 : .8, .001);
        Play("> .");
        EXPECT_NEAR(slider->value, isMirrored ? .1 : .9, .001);
    }
}

TEST_F(Events, SliderAndScrollBarFollowFingerWhileInteractable)
{
    const auto slider = At({100, 50, 200, 50}, "Slider")->object->Add<Slider>();
    const auto bar = At({500, 50, 200, 50}, "Bar")->object->Add<ScrollBar>();
    slider->object->Add<Image>();
    bar->object->Add<Image>();
    bar->isVertical = false;
    bar->share = .5f; // the handle's centre can move from 550 to 650
    Play("d120,75 m260,400");
    EXPECT_NEAR(slider->value, .8, .001) << "the slider must follow a finger that has left it";
    Play("m900,75 u900,75 d550,75 m600,75");
    EXPECT_EQ(slider->value, 1);
    EXPECT_NEAR(bar->value, .5, .001);
    Play("m900,75 u900,75");
    EXPECT_EQ(bar->value, 1);
    slider->interactable = bar->interactable = false;
    Play("d120,75 m150,75 u150,75 d550,75 m600,75 u600,75");
    EXPECT_EQ(slider->value, 1);
    EXPECT_EQ(bar->value, 1);
}

TEST_F(Events, EventTriggerGetsReleaseOutsideItsArea)
{
    const auto trigger = At({700, 600, 200, 100}, "T")->object->Add<EventTrigger>();
    trigger->object->Add<Image>();
    std::string heard;
    trigger->Add(EventKind::PointerDown, [&](ControlEvent&) { heard += "down "; });
    trigger->Add(EventKind::PointerUp, [&](ControlEvent&) { heard += "up "; });
    Play("d750,650 m850,650 m50,50");
    EXPECT_EQ(heard, "down ");
    Play("u50,50 d50,50 u50,50");
    EXPECT_EQ(heard, "down up ") << "touches of other elements must not reach the trigger";
}

TEST_F(Events, MouseWheelScrollsListBelowPointer)
{
    const auto view = list->object->Add<ScrollView>();
    view->content = At({0, 0, 1000, 800}, "Content", list);
    view->content->object->Add<Image>();
    const auto turn = [&](float wheel) {
        EventSystem::input.wheel = wheel;
        EventSystem::Update();
        return view->content->WorldCorners()[0].x;
    };
    Play("d50,50 u50,50 m1100,500");
    EXPECT_EQ(turn(-2), 760);
    view->content->object->Add<Row>()->rightToLeft = true;
    EXPECT_EQ(turn(-1), 880);
}

TEST_F(Events, EventHandlersMayDestroyHideAndSelectControls)
{
    a->act = [&](const std::string& what) {
        if (what == "down")
            Destroy(Ref<Object>(a->object)), Lifecycle::DestroyPending();
    };
    Play("d200,650 u200,650 d500,650");
    EXPECT_EQ(heard, "selectA downA selectB downB");

    heard.clear();
    b->act = [&](const std::string& what) { b->object->SetActive(false); };
    Play("u500,650");
    EXPECT_EQ(heard, "upB"); // hidden before the click

    heard.clear();
    b->act = nullptr;
    c->act = [&](const std::string& what) {
        if (what == "select")
            d->object->Get<Selectable>()->Select(), heard += " (later)";
    };
    c->object->Get<Selectable>()->Select();
    EXPECT_EQ(heard, "leaveB selectC (later) leaveC selectD");
}

TEST_F(Events, ControlThatUsesUpdateEventBlocksGamepadEvents)
{
    a->object->Add<UpdateEventUser>();
    a->object->Get<Selectable>()->Select();
    heard.clear();
    Play("> !");
    EXPECT_EQ(heard, "");
}

TEST_F(Events, SettingOneNeighbourKeepsOtherDirections)
{
    const auto control = a->object->Get<Selectable>();
    Navigation ways = control->Neighbours();
    EXPECT_EQ(ways.right, b->object->Get<Selectable>());
    ways.mode = Navigation::Mode::Explicit;
    ways.down = d->object->Get<Selectable>();
    control->navigation = ways;
    EXPECT_EQ(control->Neighbours().right, b->object->Get<Selectable>());
    EXPECT_EQ(control->Neighbours().down, d->object->Get<Selectable>());
}

TEST_F(Events, InputFieldTakesTypedLettersAndWholeTexts)
{
    const auto field = At({100, 100, 300, 80}, "Field")->object;
    const auto label = field->Add<PlainLabel>();
    const auto input = field->Add<InputField>();
    std::string told;
    input->label = label;
    input->onValueChanged.Add([&](std::string text) { told += text + ";"; });
    Play("d200,140 u200,140");
    EXPECT_EQ(InputField::Edited(), input);
    for (const char* typed : {"h", "ä", "\b", "i"}) {
        EventSystem::input.typed = typed;
        EventSystem::Update();
    }
    EventSystem::input.newText = "hello";
    EventSystem::Update();
    EXPECT_EQ(told, "h;hä;h;hi;hello;");
    EXPECT_EQ(label->Text(), "hello");
    EventSystem::input.typed = "\n";
    EventSystem::Update();
    EXPECT_FALSE(InputField::Edited());
}
