#pragma once
#include "engine/audio/AudioSource.h"
#include "engine/data/Resources.h"
#include "engine/physics/Physics.h"
#include "engine/render/Material.h"
#include "engine/render/Surroundings.h"
#include "game/debug/LevelRun.h"

// Checks that the sofa is unchanged after players leave a game for it: looping sounds, colours, gravity and time scale. Create it before
// the game starts, because it records the original values.
class Leaving {
public:
    Leaving()
    {
        for (const Ref<Theme>& theme : Resources::LoadAll<Theme>(""))
            for (const auto& [name, colors] : theme->colors)
                if (const Ref<Material> material = Resources::Load<Material>(name))
                    m_Colors.try_emplace(name, ColorsOf(*material));
    }

    // Looping sounds that are playing, except music and ambience.
    static std::set<std::string> Loops()
    {
        std::set<std::string> loops;
        for (const Ref<AudioSource>& source : FindAll<AudioSource>())
            if (source->IsPlaying() && source->loop && source->clip && source->clip->name.find("_Ambient") == std::string::npos &&
                !(source->group && source->group->parameter == "MusicVolume"))
                loops.insert(source->clip->name);
        return loops;
    }

    void Leave(LevelRun& run, const std::function<void(const std::string& trouble)>& note) const
    {
        constexpr double longest = 30, settles = 1; // seconds
        const Ref<SceneLoader> loader = SceneLoader::Instance();
        const auto isThere = [&] { return loader->CurrentGameIsRunning() && loader->CurrentGame()->Name == EssentialSceneNames::Wrap; };
        FlowManager::Instance()->RestartGame(false);
        for (const double left = run.Played(); !isThere(); run.RunUntil(run.Played() + .1))
            if (run.Played() > left + longest)
                return note(Format("the players do not return to the sofa within {0} s", longest));
        run.RunUntil(run.Played() + settles);

        for (const std::string& loop : Loops())
            note("a looping sound of the game still plays on the sofa: " + loop);
        for (const auto& [name, colors] : m_Colors)
            if (ColorsOf(*Resources::Load<Material>(name)) != colors)
                note("a material's colours are not restored on the sofa: " + name);
        if (Physics::gravity != m_Gravity)
            note("gravity is not restored on the sofa");
        if (Time::scale != 1)
            note("Time::scale is not restored on the sofa");
    }

private:
    static std::pair<Color, Color> ColorsOf(const Material& material) { return {material.color, material.Get<Color>("_SecondColor")}; }

    std::map<std::string, std::pair<Color, Color>> m_Colors; // first and second colour of each material
    const Vector3 m_Gravity = Physics::gravity;
};
