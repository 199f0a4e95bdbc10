#include "engine/data/Resources.h"
#include "game/platform/Analytics.h"
#include "game/ui/host/menus/UICredits.h"
#include "tests/game/Fixture.h"

// The credits, with a text that the test writes.
struct CreditsTest : GameTest {
    const Ref<SceneObject> credits = Instantiate(Resources::Load<SceneObject>("persistent/Credits"));
    int rolled = 0;
    const Callback<void(const CreditsEndRolling&)> listener = [this](const CreditsEndRolling&) { ++rolled; };

    CreditsTest() { BREvents::AddListener<CreditsEndRolling>(listener); }
    ~CreditsTest() override { BREvents::RemoveListener<CreditsEndRolling>(listener); }

    template<class T>
    T& Field(const char* name)
    {
        return FindField(*UICredits::Instance(), name).As<T>();
    }
    void Write(std::string text)
    {
        const Ref<TextFile> file = New<TextFile>();
        file->text = std::move(text);
        Field<Ref<TextFile>>("m_Credits") = file;
    }
    std::vector<Ref<Transform>> Pages() const { return credits->transform().Find("Roll/Pages")->Children(); }
    std::string Seen() const // ";" after each label, "|" after each page
    {
        std::string seen;
        for (const Ref<Transform>& page : Pages()) {
            for (const Ref<Label>& label : page->object->AllInChildren<Label>())
                seen += label->Text() + ";";
            seen += "|";
        }
        return seen;
    }
};

TEST_F(CreditsTest, CreditsFillPagesWhileRollingAndPauseInBackground)
{
    Field<float>("m_PageSize") = 140; // two lines
    Field<float>("m_RollSpeed") = 100;
    Write("One\tA\n\nNobody\tKnows\nTwo\tB\tC\nOne\nOne\tD\n");
    Time::scale = 0; // behind a paused game
    UICredits::Instance()->Show();
    Run();
    EXPECT_TRUE(Logged("Credits has empty line: 2xNobody"));
    EXPECT_EQ(Pages().size(), 3u); // the last one is empty
    RunSeconds(2.5);
    EXPECT_EQ(Seen(), "A;B;C;|;D;||");

    BREvents::Raise(AppRunningInBackgroundChanged{.AppRunningInBackground = true});
    RunSeconds(60);
    EXPECT_EQ(rolled, 0);
    BREvents::Raise(AppRunningInBackgroundChanged{.AppRunningInBackground = false});
    RunSeconds(13);
    EXPECT_EQ(rolled, 1); // the pages have moved by their own height and that of the screen
    EXPECT_FALSE(UICredits::Instance()->IsVisible());

    UICredits::Instance()->Show();
    RunSeconds(2.5);
    EXPECT_EQ(Seen(), "A;B;C;|;D;||"); // no page exists twice
    BREvents::Raise(RestartFullGameStartedEvent());
    EXPECT_EQ(rolled, 2);
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(CreditsTest, CreditsSpaceHasHeightFromText)
{
    for (const auto& [text, height] : {std::pair{"2", 120.f}, {"1.5\r", 90.f}, {"abc", 60.f}}) {
        const auto space = Instantiate(credits->transform().Find("Lines/Space")->object)->Get<UICreditsObject>();
        space->data = text;
        space->Init();
        EXPECT_EQ(static_cast<Rectangle&>(space->transform()).sizeDelta.y, height) << text;
    }
    EXPECT_TRUE(Logged("Fail to parse space size"));

    Write("One\tA\nSpace\t3\nOne\tB\n");
    UICredits::Instance()->Show();
    RunSeconds(3);
    const std::vector<Ref<Transform>> lines = Pages().front()->Children();
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(lines[1]->LocalPosition().y - lines[2]->LocalPosition().y, 180);
}
