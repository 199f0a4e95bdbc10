#include "../Fixture.h"
#include "game/foundation/D.h"

using LogTest = GameTest;

TEST_F(LogTest, LogLinesShowTheirCategoryOrAreHidden)
{
    const bool printedTime = std::exchange(D::PrintTime, false);
    const std::tuple<const char*, std::function<void()>, const char*> table[] = {
        {"fixed category", [] { D::GameWarning("A"); }, "<color=#7ED957><b>[Game]</b> A</color>"},
        {"formatted text", [] { D::NetLogFormat("{0} of {1}", 3, true); }, "<color=#5BB8FF><b>[Network]</b> 3 of True</color>"},
        {"category as an argument", [] { D::Log("B", "Audio"); }, "<color=#FFB45B><b>[Audio]</b> B</color>"},
        {"unknown category", [] { D::LogWarning("C", "Weather"); }, "<color=#B0B0B0><b>[Other]</b> C</color>"},
        {"error of a hidden category", [] { D::LogError("D", "Profile"); }, ""},
    };
    D::Tags();
    for (const auto& [what, write, line] : table) {
        lines.clear();
        write();
        EXPECT_EQ(lines, *line ? std::vector<std::string>{line} : std::vector<std::string>()) << what;
    }
    D::PrintTime = printedTime;
}
