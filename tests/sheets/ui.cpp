#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "engine/render/Display.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "Portraits.h"
#include "Sheet.h"
#include "tests/engine/ui/Texts.h"
#include <fstream>

using namespace engine;
using sheets::Blob;

namespace {
Ref<Texture> Ape(uint32_t fur, uint32_t edge)
{
    const Blob blobs[] = {
        {{.13f, .56f}, {.13f, .13f}, edge},       {{.87f, .56f}, {.13f, .13f}, edge},     {{.46f, .16f}, {.09f, .14f}, edge},
        {{.56f, .18f}, {.08f, .12f}, edge},       {{.5f, .58f}, {.39f, .36f}, edge},      {{.14f, .56f}, {.1f, .1f}, fur},
        {{.86f, .56f}, {.1f, .1f}, fur},          {{.46f, .17f}, {.06f, .11f}, fur},      {{.56f, .19f}, {.05f, .09f}, fur},
        {{.5f, .58f}, {.36f, .33f}, fur},         {{.14f, .56f}, {.06f, .06f}, 0xf5c69a}, {{.86f, .56f}, {.06f, .06f}, 0xf5c69a},
        {{.38f, .5f}, {.13f, .15f}, 0xfddcb5},    {{.62f, .5f}, {.13f, .15f}, 0xfddcb5},  {{.5f, .68f}, {.28f, .2f}, 0xfad2a6},
        {{.39f, .51f}, {.05f, .07f}, 0x24154f},   {{.61f, .51f}, {.05f, .07f}, 0x24154f}, {{.41f, .48f}, {.018f, .025f}, 0xffffff},
        {{.63f, .48f}, {.018f, .025f}, 0xffffff}, {{.5f, .74f}, {.13f, .08f}, 0xa63a4c},  {{.5f, .7f}, {.1f, .03f}, 0xffffff}};
    return sheets::Portrait(blobs);
}

// A coconut, as everybody knows it.
Ref<Texture> Coconut()
{
    const Blob blobs[] = {{{.5f, .5f}, {.5f, .5f}, 0x86471f},
                          {{.36f, .36f}, {.09f, .09f}, 0x3d1c08},
                          {{.62f, .34f}, {.09f, .09f}, 0x3d1c08},
                          {{.5f, .59f}, {.09f, .09f}, 0x3d1c08}};
    return sheets::Portrait(blobs);
}

// Labels say a text's key, or after a = what stands there in every language.
void Translate(SceneObject& screen, const std::string& language)
{
    std::map<std::string, std::string> texts;
    for (const GameText& text : ReadTexts(language))
        texts[text.key] = text.text;
    Fonts::language = language.substr(0, 2);
    for (const Ref<Label>& label : screen.AllInChildren<Label>(true)) {
        const std::string text = label->Text();
        label->rightToLeft = Fonts::language == "ar";
        label->SetText(text.starts_with('=') ? text.substr(1) : texts.contains(text) ? texts[text] : text);
    }
}

void Show(const std::string& name, const std::string& language)
{
    const bool isPhone = Display::size.x < Display::size.y;
    const auto canvas = New<SceneObject>("Canvas")->Add<Rectangle>();
    canvas->object->Add<Canvas>()->referenceResolution = isPhone ? Vector2(1080, 1920) : Vector2(1920, 1080);
    const Ref<SceneObject> screen = Instantiate(Resources::Load<SceneObject>("sheet/" + name), Ref<Transform>(canvas));
    Translate(*screen, language);

    int next = 0;
    for (const Ref<RawImage>& photo : screen->AllInChildren<RawImage>())
        photo->texture = sheets::PlayerFace(next++);
    const auto show = [&](const char* path, Ref<Texture> picture) {
        const Ref<Transform> place = screen->transform().Find(path);
        if (!place)
            return;
        const auto sprite = New<Sprite>();
        sprite->texture = picture;
        place->object->Get<Image>()->picture = sprite;
        place->object->Get<Image>()->color = {};
    };
    show("Action/Button/Icon", Ape(0xb076ff, 0x371389));
    show("Got/Picture", Coconut());

    if (const Ref<Transform> chosen = screen->transform().Find("Board"); chosen && !isPhone)
        chosen->object->Get<Selectable>()->Select();
    if (const Ref<InputField> field = screen->InChildren<InputField>()) {
        ControlEvent begin;
        field->OnSubmit(begin);
    }
    for (int i = 0; i < 3; ++i) // bars and meters follow
        Frame::Run();
    Time::realDelta = 1; // all that moves softly arrives with the first picture
    Display::Draw();
    Display::Draw();
    const auto png = Display::Screenshot().ToPng();
    std::ofstream(sheets::File("ui " + name + " " + language + ".png"), std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), png.size());
    Destroy(Ref<Object>(canvas->object));
    Life::Destruction();
}
}

// The phone's screens and the television's widgets, in three languages. `./test sheet ui Play` draws one of them.
SHEET("ui")
{
    Files::SetInstallation("tests/sheets/ui");
    const auto system = New<SceneObject>("EventSystem");
    system->Add<EventSystem>();
    system->Add<InputModule>();
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    for (const char* screen : {"Join", "Play", "Menu", "Address", "Television", "Host", "Question"}) {
        if (words.size() > 1 && words[1] != screen)
            continue;
        const bool isPhone = std::string_view("Join Play Menu Address").find(screen) != std::string_view::npos;
        Display::size = Display::resolution = isPhone ? Vector2(1080, 1920) : Vector2(1920, 1080);
        for (const char* language : {"en-gb", "de-de", "ar-sa"})
            Show(screen, language);
    }
}
