#include "Content.h"
#include "engine/data/Calls.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"

using namespace engine;

namespace {
enum class Side { One, Two };

class ParlourRules : public Asset {
public:
    int m_Points = 3;
    Ref<ParlourRules> m_Next;
    std::vector<int> m_Stars;
    int m_Loaded = 0;
    void OnLoad() override { ++m_Loaded; }

    CLASS(ParlourRules, Asset, m_Points, m_Next, m_Stars)
};

struct Serve {
    Ref<Transform> from;
    Side side = Side::One;
    RECORD(from, side)
};

class ParlourBall : public Component {
public:
    float m_Speed = 1;
    Ref<ParlourBall> m_Twin;
    Ref<Transform> m_Place;
    Ref<ParlourRules> m_Rules;
    std::vector<Serve> m_Serves;
    CallList onHit;
    std::string m_Heard;

    void Say(const std::string& text) { m_Heard += text; }

    CLASS(ParlourBall, Component, m_Speed, m_Twin, m_Place, m_Rules, m_Serves, onHit)
};
}
REGISTER(ParlourRules)
REGISTER(ParlourBall, Say)

class SceneTest : public ContentTest {};

TEST_F(SceneTest, IsReadFromTemplatesSettingsAndWords)
{
    Write("settings/Rules/Parlour.yaml", "ParlourRules: { m_Points: 7, m_Next: Rules/Second, m_Stars: [1, 2, 3] }");
    Write("settings/Rules/Second.yaml", "ParlourRules: { m_Next: Rules/Parlour }");
    Write("templates/parlour/Ball.yaml", R"(
tag: Ball
ParlourBall: { m_Speed: 2, m_Place: /Handle, m_Twin: parlour/Big ball }
/Handle: { at: 0 1 0 }
)");
    Write("templates/parlour/Big ball.yaml", R"(
from: parlour/Ball
scale: 2
ParlourBall: { m_Speed: .5 }
)");
    Write("scenes/Parlour_server.yaml", R"(
/Parlour:
  /Ball:
    from: parlour/Big ball
    at: 1 2 3
    ParlourBall:
      m_Rules: Rules/Parlour
      m_Serves: [{ from: /Table/Left, side: Two }, { from: . }]
      onHit: [.Say plop, /Table.SetActive no]
  /Table:
    /Left:
    /Right: { turn: 0 90 0 }
)");
    auto scene = PreparedScene::Read("Parlour_jungle_server");
    ASSERT_TRUE(scene);
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(FindByTag("Ball"));
    scene->Enter();
    Frame::Run();
    EXPECT_EQ(PreparedScene::Current(), "Parlour_jungle_server");

    Ref<ParlourBall> ball = Find<ParlourBall>();
    ASSERT_TRUE(ball);
    EXPECT_EQ(ball->m_Speed, .5f);
    EXPECT_EQ(ball->transform().Position(), Vector3(1, 2, 3));
    EXPECT_EQ(ball->m_Place->Position(), Vector3(1, 4, 3));
    EXPECT_EQ(ball->m_Twin, Resources::Load<ParlourBall>("parlour/Big ball"));
    EXPECT_EQ(ball->m_Rules->m_Points, 7);
    EXPECT_EQ(ball->m_Rules->m_Next->m_Next, ball->m_Rules);
    EXPECT_EQ(ball->m_Rules->m_Loaded, 1);
    ASSERT_EQ(ball->m_Serves.size(), 2u);
    EXPECT_EQ(ball->m_Serves[0].from->object->name, "Left");
    EXPECT_EQ(ball->m_Serves[0].side, Side::Two);
    EXPECT_EQ(ball->m_Serves[1].from.Get(), &ball->transform());
    ball->onHit();
    EXPECT_EQ(ball->m_Heard, "plop");
    EXPECT_FALSE(ball->m_Serves[0].from->object->IsActive());
}
