#include "Bench.h"
#include "engine/data/Files.h"
#include "engine/data/Registry.h"
#include "engine/data/Resources.h"
#include <filesystem>
#include <fstream>

using namespace engine;

namespace {
// Has as many fields as a typical class of the game.
class Limb : public Component {
public:
    float m_Strength = 1, m_Speed = 2, m_Rest = .3f;
    int m_Group = 0;
    bool m_IsLeft = false;
    std::string m_Sound;
    Vector3 m_Offset;
    Ref<Limb> m_Other;
    Ref<Transform> m_Target;

    CLASS(Limb, Component, m_Strength, m_Speed, m_Rest, m_Group, m_IsLeft, m_Sound, m_Offset, m_Other, m_Target)
};

// While this exists, an empty folder replaces content/.
struct OtherContent {
    std::string folder = std::filesystem::temp_directory_path() / ("bananas-bench-" + Random::NewGuid()), before;
    OtherContent()
    {
        std::filesystem::create_directories(folder + "/templates");
        before = Files::SetContent(folder);
    }
    ~OtherContent()
    {
        Files::SetContent(before);
        std::filesystem::remove_all(folder);
    }
};

// A template of 90 objects with two components each, as many as an ape has with its bones, ragdoll, face and marks.
std::string Ape()
{
    std::string text;
    for (int i = 0; i < 90; ++i) {
        const std::string number = std::to_string(i);
        text += "/Bone " + number + ":\n  at: 0 .1 " + number + "\n  Limb: { m_Strength: .5, m_Sound: GEN_CH_Land, m_Offset: 0 1 0, " +
                "m_Other: /Bone " + std::to_string(89 - i) + ", m_Target: . }\n  Limb.grip: { m_IsLeft: yes }\n";
    }
    return text;
}
}
REGISTER(Limb)

BENCH("copying a character: 91 objects, 271 components", "0.15 ms")
{
    const OtherContent content;
    std::ofstream(content.folder + "/templates/Bench ape.yaml") << Ape();
    const Ref<SceneObject> ape = Resources::Load<SceneObject>("Bench ape");
    SceneObject& holder = SceneObject::MakeDormant("Holder"); // copies below it never wake, so only the copying is measured
    const double seconds = bench::SecondsPerCall([&] { delete Instantiate(ape, holder.transform()).Get(); });
    delete &holder;
    return bench::Milliseconds(seconds) + " including its deletion";
}

BENCH("reading 200 templates of 60 lines", "130 ms")
{
    std::string text;
    for (int i = 0; i < 15; ++i)
        text +=
            "/Part " + std::to_string(i) + ":\n  at: 0 .1 0\n  Limb: { m_Strength: .5, m_Offset: 0 1 0, m_Other: /Part 3 }\n  Limb.two:\n";
    const OtherContent content;
    for (int i = 0; i < 200; ++i)
        std::ofstream(content.folder + "/templates/Bench " + std::to_string(i) + ".yaml") << text;
    const double start = Time::Precise();
    for (int i = 0; i < 200; ++i)
        Resources::Load<SceneObject>("Bench " + std::to_string(i));
    return bench::Milliseconds(Time::Precise() - start);
}
