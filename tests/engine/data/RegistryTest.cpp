#include "engine/data/Registry.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
enum class Ripeness : uint8_t { Green, Yellow, Brown = 7 };

struct Peel {
    float Thickness = .5f;
    int Layers = 2;
    std::vector<Peel> Under;
    RECORD(Thickness, Layers, Under)
};

class Fruit : public Component {
public:
    Peel m_Peel;
    Ripeness m_Ripeness = Ripeness::Yellow;
    Ref<Fruit> m_Neighbour;
    std::string m_Said;

    CLASS(Fruit, Component, m_Peel, m_Ripeness, m_Neighbour)

private:
    void Say(const std::string& text) { m_Said += text; }
    void Squash(bool loud, bool twice = true) { m_Said += loud ? "SPLAT" : twice ? "splat splat" : "splat"; }
    void Drop() { m_Said += "plop"; }
    void Drop(float height) { m_Said += ToText(height); }
};

class Banana : public Fruit {
public:
    bool m_IsGolden = false;
    CLASS(Banana, Fruit, m_IsGolden)
};
}
REGISTER(Fruit, Say, Squash, Drop)
REGISTER(Banana)

TEST(Registry, FieldsAreFoundByNameAndPath)
{
    Ref<Banana> banana = New<SceneObject>("Banana")->Add<Banana>();
    FindField(*banana, "m_Peel.Thickness").As<float>() = .25f;
    FindField(*banana, "m_Ripeness").SetNumber(7);
    FindField(*banana, "m_IsGolden").As<bool>() = true;
    EXPECT_EQ(banana->m_Peel.Thickness, .25f);
    EXPECT_EQ(banana->m_Ripeness, Ripeness::Brown);
    EXPECT_TRUE(banana->m_IsGolden);
    EXPECT_FALSE(FindField(*banana, "m_Peel.Colour"));
    EXPECT_FALSE(FindField(*banana, "m_Ripeness.Layers"));
    EXPECT_THROW(FindField(*banana, "m_Peel.Layers").As<float>(), Error);
    EXPECT_TRUE(Class::Of(*banana).Is(Class::Of<Fruit>()));
    Destroy(banana->object);
    Frame::Run();
}

TEST(Registry, EnumsConvertToNamesAndBack)
{
    EXPECT_EQ(ParseEnum<Ripeness>("Brown"), Ripeness::Brown);
    EXPECT_EQ(ParseEnum<Ripeness>("brown"), std::nullopt);
    EXPECT_EQ(ParseEnum<Ripeness>("brown", true), Ripeness::Brown);
    EXPECT_EQ(EnumName(Ripeness::Green), "Green");
    EXPECT_EQ(EnumName(static_cast<Ripeness>(3)), "");
    EXPECT_EQ(EnumMembers<Ripeness>().size(), 3u);
    EXPECT_NE(EnumValue(Ripeness::Green), EnumValue(LogKind::Error)); // the same number, but different types
}

TEST(Registry, MethodsAreCalledByName)
{
    Ref<SceneObject> object = New<SceneObject>("Banana");
    Ref<Banana> banana = object->Add<Banana>();
    EXPECT_TRUE(Call(*object, "Drop"));
    EXPECT_TRUE(Call(*object, "Drop", 1.5f));
    EXPECT_TRUE(Call(*object, "Squash", false));
    EXPECT_TRUE(Call(*object, "Say", std::string("!")));
    EXPECT_TRUE(Call(*object, "Squash", std::string("yes")));
    EXPECT_TRUE(Call(*object, "Drop", 2));
    EXPECT_EQ(banana->m_Said, "plop1.5splat splat!SPLAT2");
    EXPECT_THROW(Call(*object, "Squash", 2), Error);
    EXPECT_FALSE(Call(*object, "Peel"));
    Destroy(object);
    Frame::Run();
}
