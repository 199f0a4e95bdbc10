#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/Surroundings.h"
#include "Pictures.h"

using namespace engine;

namespace {
class MaterialTest : public PictureTest {
protected:
    Ref<Material> Make(std::string_view name, Color color)
    {
        const Ref<Material> material = New<Material>(Shader::Load("model"));
        material->name = name;
        material->color = color;
        return material;
    }
    Ref<MeshRenderer> MakeRenderer() { return New<SceneObject>("Thing")->Add<MeshRenderer>(); }
};
}

TEST_F(MaterialTest, RendererKeepsItsOwnMaterialCopy)
{
    const Ref<Material> shared = Make("Paint", red);
    const Ref<MeshRenderer> one = MakeRenderer(), other = MakeRenderer();
    one->sharedMaterials = other->sharedMaterials = {shared};

    one->material()->color = blue;
    EXPECT_EQ(one->material()->name, "Paint (Instance)");
    EXPECT_EQ(one->MaterialToDraw(0)->color, blue);
    EXPECT_EQ(other->MaterialToDraw(0)->color, red) << "other renderers must keep the shared material";

    shared->color = green;
    EXPECT_EQ(one->MaterialToDraw(0)->color, blue) << "a copy must not follow the shared material";
    EXPECT_EQ(other->MaterialToDraw(0)->color, green);

    Destroy(one->material());
    Frame::Run();
    EXPECT_EQ(one->MaterialToDraw(0), shared) << "without its copy, a renderer must use the shared material again";

    std::vector<Ref<Material>> list = one->materials();
    list.at(0) = Make("Other", yellow);
    EXPECT_NE(one->MaterialToDraw(0)->color, yellow) << "changing the returned list must not change the renderer";
    one->SetMaterials(list);
    EXPECT_EQ(one->MaterialToDraw(0)->color, yellow);

    other->SetMaterial(shared);
    other->material()->color = blue;
    EXPECT_EQ(other->MaterialToDraw(0)->color, blue);
    EXPECT_EQ(shared->color, green) << "SetMaterial must not make the shared material the renderer's own";

    const Ref<Material> copy = other->material();
    Destroy(other->object);
    Frame::Run();
    EXPECT_FALSE(copy) << "a renderer's copy must be destroyed with it";
    EXPECT_TRUE(shared);
}

TEST_F(MaterialTest, MaterialTakesColorsOfActiveTheme)
{
    const Ref<Material> wall = Make("Wall", red);
    Resources::Add("Test wall", wall);
    const auto enter = [](const char* name, Color color) {
        const Ref<Theme> theme = New<Theme>();
        theme->colors["Test wall"] = {color, color};
        Resources::Add(name, theme);
        const Ref<SceneObject> place = New<SceneObject>(name);
        place->SetActive(false);
        place->Add<Surroundings>()->theme = name;
        place->SetActive(true);
        return place;
    };
    const Ref<SceneObject> world = enter("Test world", green), hour = enter("Test hour", blue);
    EXPECT_EQ(wall->color, blue) << "the newest active theme must win";
    hour->SetActive(false);
    EXPECT_EQ(wall->color, green);
    hour->SetActive(true);
    world->SetActive(false);
    EXPECT_EQ(wall->color, blue);
    hour->SetActive(false);
    EXPECT_EQ(wall->color, red);
}

TEST_F(MaterialTest, UnknownMaterialPropertiesAreIgnored)
{
    const Ref<Material> material = Make("Paint", red);
    EXPECT_TRUE(material->Has("_Color"));
    EXPECT_TRUE(material->Has("_BaseColorTint"));
    EXPECT_FALSE(material->Has("_Nonsense"));
    EXPECT_EQ(material->Get<Color>("_BaseColorTint"), (Color{1, 1, 1, 1}))
        << "an unset property must have the default value from the shader's source";
    material->Set("_Nonsense", 3);
    material->Set("_Color", green);
    EXPECT_EQ(material->color, green);
    EXPECT_EQ(material->Get<Ref<Texture>>("_MainTex"), nullptr);
}

TEST_F(MaterialTest, MistakesInMaterialLinesAreReported)
{
    const struct {
        const char *line, *expected;
    } cases[] = {
        {"ff8800 wobbly shader Custom/wobbly gloss .5", ""},
        {"gloss .5", "a material begins with its colour, such as ff8800"},
        {"ff8800 gloss", "'gloss' must be followed by a number"},
        {"ff8800 glos .5", "unknown material property 'glos'"},
        {"ff8800 gloss .5 wobbly", "'wobbly' must directly follow the colours"},
        {"ff8800 gloss .5 shader Custom/wobbly", "'shader' must directly follow the colours"},
        {"ff8800 shader Custom/wobly", "there is no shader 'Custom/wobly'"},
        {"ff8800 shader", "there is no shader ''"},
    };
    for (const auto& c : cases) {
        std::string wrong;
        ParseMaterial(c.line, *New<Material>(), [&](std::string text) { wrong += text; });
        EXPECT_EQ(wrong, c.expected) << c.line;
    }
}

TEST_F(MaterialTest, PropertyBlockOverridesMaterial)
{
    New<SceneObject>("Eye")->Add<Camera>()->fieldOfView = 40;
    const Ref<MeshRenderer> sign = Put("box 1 1 .1 .01", {0, 0, 3}, red);
    const auto seen = [] {
        Frame::Run();
        const Bitmap picture = Display::Screenshot();
        return picture.Pixel(picture.width / 2, picture.height / 2);
    };
    EXPECT_TRUE(IsNear(seen(), red, .15f));
    sign->propertyBlock.Set("_Color", Color(blue));
    EXPECT_TRUE(IsNear(seen(), blue, .15f));
    sign->propertyBlock.Set("_Color", Color(1, 1, 1, 1));
    sign->propertyBlock.Set("_MainTex", New<Texture>(Bitmap(4, 4, green)));
    EXPECT_TRUE(IsNear(seen(), green, .15f));
}
