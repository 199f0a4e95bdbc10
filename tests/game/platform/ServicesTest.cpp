#include "../Fixture.h"
#include "engine/platform/Digest.h"
#include "game/platform/Analytics.h"
#include "game/platform/Vibration.h"

namespace {
struct ServicesAnalytics : GameTest {
    Ref<QZ5Analytics> analytics = New<SceneObject>("Analytics")->Add<QZ5Analytics>();
    const AnalyticsSetup setup =
        AnalyticsSetup::FromDictionary({{"ID", "apes"}, {"URL", "https://example.com/x"}, {"APIKey", "k"}, {"Secret", "s"}});
    std::string Batch() const // the last one that was logged
    {
        for (size_t i = lines.size(); i-- > 0;)
            if (const size_t at = lines[i].find("JSON = "); at != std::string::npos)
                return lines[i].substr(at + 7, lines[i].rfind("</color>") - at - 7);
        return "";
    }
};
}

TEST_F(ServicesAnalytics, AnalyticsEventsAreSentTogether)
{
    ASSERT_TRUE(setup.IsValid());
    analytics->Initialize(setup, false, true);
    analytics->SetHeader("user_id", "0");
    analytics->SendEvent("A", {{"event_type", "wrong"}, {"points", 3}, {"time", .1f}});
    analytics->SetHeader("user_id", "1"); // does not affect events that are queued already
    analytics->SendEvent("B");
    RunSeconds(10.1);
    EXPECT_EQ(Batch(), R"({"count": 2, "events":[{"header":{"user_id":"0"},"data":{"event_type":"A","points":3,"time":0.1}},)"
                       R"({"header":{"user_id":"1"},"data":{"event_type":"B"}}]})");
    lines.clear();
    RunSeconds(10.1);
    EXPECT_EQ(Batch(), "");
}

TEST_F(ServicesAnalytics, PausedAnalyticsKeepsNewestEvents)
{
    analytics->Initialize(setup, false, true);
    analytics->Paused = true;
    for (int i = 0; i < 120; ++i)
        analytics->SendEvent("E", {{"i", i}});
    RunSeconds(10.1);
    EXPECT_EQ(Batch(), "");
    analytics->Paused = false;
    RunSeconds(10);
    EXPECT_TRUE(Batch().starts_with("{\"count\": 50, \"events\":[{\"header\":{},\"data\":{\"i\":70,"));
}

TEST_F(ServicesAnalytics, AnalyticsRequestsAreSigned)
{
    EXPECT_EQ(AnalyticsRequestHelper(setup).ComputeAuthorization("{}"),
              Digest::HmacSha1("s", "POST\n99914b932bd37a50b983c5e7c90ae93b\napplication/json\nv1.0\n/games/apes/telemetry"));
    EXPECT_FALSE(AnalyticsSetup::FromDictionary({{"ID", "apes"}}).IsValid());
}

using ServicesTest = GameTest;

TEST_F(ServicesTest, VibrationPatternsPlayOnceOrRepeat)
{
    const auto vibrator = New<SceneObject>("Vibrator")->Add<DummyPatternVibrator>();
    const auto count = [&] {
        const auto times = std::count_if(lines.begin(), lines.end(),
                                         [](const std::string& line) { return line.find("Would vibrate for 100 ms") != line.npos; });
        lines.clear();
        return times;
    };
    vibrator->Vibrate({0, 100, 50, 100}, -1);
    EXPECT_TRUE(Logged("Would vibrate for 100 ms")) << "vibration must start without waiting for the next frame";
    RunSeconds(2);
    EXPECT_EQ(count(), 2);
    vibrator->Vibrate({0, 100, 50, 100}, 2);
    RunSeconds(1);
    EXPECT_GE(count(), 6);
    vibrator->Cancel();
    EXPECT_TRUE(Logged("VIBRATE - Cancelling vibration"));
    lines.clear();
    for (std::vector<int64_t> bad : {std::vector<int64_t>{}, {0, 0}, {-5, -5}}) // any device could send these
        vibrator->Vibrate(bad, 7);
    vibrator->Vibrate({0, 100}, 99);
    RunSeconds(.5);
    EXPECT_GE(count(), 3);
}
