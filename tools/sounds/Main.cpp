// soundmaker RECIPES OUTPUT: makes all sounds of the game from the recipes in content/sounds/, and the list of their categories. Makes only
// what has changed since the last run, with one process per core.
#include "Clip.h"
#include <algorithm>
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
constexpr const char* Language = "en-gb"; // for files without a language in their names

std::string FileText(const fs::path& path)
{
    std::ifstream file(path, std::ios::binary);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

void WriteIfChanged(const fs::path& path, const std::string& text)
{
    if (FileText(path) == text)
        return;
    fs::create_directories(path.parent_path());
    if (!(std::ofstream(path, std::ios::binary) << text << std::flush))
        throw Mistake(path.string() + " cannot be written");
}

std::string Hash(const std::string& text)
{
    uint64_t hash = 14695981039346656037u;
    for (unsigned char letter : text)
        hash = (hash ^ letter) * 1099511628211u;
    char digits[17];
    std::snprintf(digits, sizeof digits, "%016llx", static_cast<unsigned long long>(hash));
    return digits;
}

// One sound, or one song with all its parts: the unit of work of a process.
struct Job {
    const Recipes* recipes;
    std::vector<const Sound*> sounds;
};

class Maker {
public:
    Maker(const fs::path& recipes, fs::path output) : m_Output(std::move(output)), m_Version(Hash(FileText("/proc/self/exe")))
    {
        for (const char* category : {"Music", "SFX", "Characters", "VO"}) {
            m_Recipes[Language].language = Language;
            ReadRecipes(recipes / category, category, m_Recipes[Language]);
        }
        for (const auto& file : fs::directory_iterator(recipes))
            if (const std::string name = file.path().filename(); name.starts_with("VO_")) {
                Recipes& translated = m_Recipes[name.substr(3)];
                translated.language = name.substr(3);
                ReadRecipes(file.path(), "VO", translated);
            }
    }

    void Run()
    {
        std::stringstream made(FileText(m_Output / "Bundles" / "made"));
        for (std::string clip, key, rest; made >> clip >> key && std::getline(made, rest);)
            m_Made[clip] = key + rest;
        std::vector<Job> jobs = JobsToDo();
        if (!jobs.empty())
            MakeInParallel(jobs);
        RemoveObsoleteClips();
        WriteIfChanged(m_Output / "templates" / "Sounds.yaml", Categories());
        std::string list;
        for (const auto& [clip, key] : m_Wanted)
            list += clip + " " + key + "\n";
        WriteIfChanged(m_Output / "Bundles" / "made", list);
    }

private:
    static std::string Bundle(const Recipes& recipes, const Sound& sound)
    {
        return sound.category == "VO" ? "AudioServer_" + recipes.language : "AudioServer";
    }

    std::string Key(const Sound& sound) const
    {
        std::string text = m_Version + sound.text;
        for (const Layer& layer : sound.layers)
            text += layer.speaker.voice + " " + std::to_string(layer.speaker.size) + " " + std::to_string(layer.speaker.pitch) + " " +
                    std::to_string(layer.speaker.speed) + " " + std::to_string(layer.speaker.lively);
        std::stringstream key;
        key << Hash(text) << (sound.loop > 0 ? " loop " : " once ") << sound.level; // tests/watch/ListenToSounds.h reads the last two
        return key.str();
    }

    std::vector<Job> JobsToDo()
    {
        std::vector<Job> songs, others;
        for (const auto& [language, recipes] : m_Recipes) {
            std::map<int, Job> bySong;
            for (const Sound& sound : recipes.sounds) {
                bool isMissing = false;
                for (const std::string& clip : sound.Clips()) {
                    const std::string path = Bundle(recipes, sound) + "/" + clip, key = Key(sound);
                    m_Wanted[path] = key;
                    if (sound.phone)
                        m_Wanted["AudioClient/" + clip] = key;
                    isMissing |= m_Made[path] != key || !fs::exists(m_Output / "Bundles" / (path + ".ogg")) ||
                                 (sound.phone && !fs::exists(m_Output / "Bundles/AudioClient" / (clip + ".ogg")));
                }
                if (!isMissing)
                    continue;
                if (sound.song < 0)
                    others.push_back({&recipes, {&sound}});
                else {
                    bySong[sound.song].recipes = &recipes;
                    bySong[sound.song].sounds.push_back(&sound);
                }
            }
            for (auto& [song, job] : bySong)
                songs.push_back(job);
        }
        songs.insert(songs.end(), others.begin(), others.end()); // longest jobs first, so that all processes end at about the same time
        return songs;
    }

    void MakeInParallel(const std::vector<Job>& jobs)
    {
        for (const auto& [clip, key] : m_Wanted)
            fs::create_directories((m_Output / "Bundles" / clip).parent_path());
        auto* next = new (mmap(nullptr, sizeof(std::atomic<size_t>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
            std::atomic<size_t>(0);
        const size_t count = std::min<size_t>(jobs.size(), std::max(1u, std::thread::hardware_concurrency()));
        std::vector<pid_t> workers;
        for (size_t i = 0; i < count; ++i)
            if (const pid_t worker = fork(); worker == 0)
                _exit(Work(jobs, *next));
            else
                workers.push_back(worker);
        bool allGood = true;
        for (pid_t worker : workers) {
            int status = 1;
            waitpid(worker, &status, 0);
            allGood &= status == 0;
        }
        if (!allGood)
            throw Mistake("some sounds could not be made: see the errors above");
    }

    int Work(const std::vector<Job>& jobs, std::atomic<size_t>& next) const
    {
        try {
            Sampler sampler;
            for (size_t i; (i = next++) < jobs.size();)
                Make(jobs[i], sampler);
            return 0;
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
            return 1;
        }
    }

    void Make(const Job& job, Sampler& sampler) const
    {
        const Sound& first = *job.sounds[0];
        if (first.song >= 0) {
            const std::vector<Clip> parts = MakeSong(job.recipes->songs[first.song], sampler);
            for (const Sound* sound : job.sounds)
                Write(parts[sound->part], *job.recipes, *sound, sound->id);
            return;
        }
        const std::vector<std::string> clips = first.Clips();
        for (size_t i = 0; i < clips.size(); ++i)
            Write(MakeClip(first, i, sampler), *job.recipes, first, clips[i]);
    }

    void Write(const Clip& clip, const Recipes& recipes, const Sound& sound, const std::string& name) const
    {
        const fs::path bundles = m_Output / "Bundles", file = bundles / Bundle(recipes, sound) / (name + ".ogg");
        WriteClip(clip, file);
        if (sound.phone)
            fs::copy_file(file, bundles / "AudioClient" / (name + ".ogg"), fs::copy_options::overwrite_existing);
        if (sound.category == "VO")
            WriteIfChanged(bundles / ("AudioServerSubtitles_" + recipes.language) / (name + ".txt"), Subtitles(clip));
    }

    void RemoveObsoleteClips() const
    {
        for (const auto& [clip, key] : m_Made)
            if (!m_Wanted.contains(clip)) {
                fs::remove(m_Output / "Bundles" / (clip + ".ogg"));
                const size_t slash = clip.find('/');
                if (clip.starts_with("AudioServer_"))
                    fs::remove(m_Output / "Bundles" / ("AudioServerSubtitles_" + clip.substr(12, slash - 12)) /
                               (clip.substr(slash + 1) + ".txt"));
            }
    }

    // The category tree as the game's audio manager reads it: four categories below the root, and each sound below its category.
    std::string Categories() const
    {
        constexpr int voices = 5, remarks = 6; // IDs of these categories
        std::stringstream text;
        text << "# Made from content/sounds/.\nAudioManagerData:\n  m_SavedTree:\n"
             << "    - { m_ID: Master, m_UniqueId: 1, m_ParentUniqueId: -1, m_OrderIdx: -1, m_DefaultBus: Mixer/Master }\n";
        int uniqueId = remarks;
        constexpr std::pair<const char*, const char*> categories[] = {
            {"Music", "Music"}, {"SFX", "SFX"}, {"Characters", "SFX"}, {"VO", "VO"}};
        for (int i = 0; i < 4; ++i) {
            const auto& [category, group] = categories[i];
            text << "    - { m_ID: " << category << ", m_UniqueId: " << i + 2 << ", m_ParentUniqueId: 1, m_OrderIdx: " << i
                 << ", m_DefaultBus: Mixer/" << group << " }\n";
            int order = 0;
            if (i + 2 == voices)
                text << "    - { m_ID: Remarks, m_UniqueId: " << remarks << ", m_ParentUniqueId: " << voices << ", m_OrderIdx: " << order++
                     << ", m_BlockedByCategoryIds: [" << voices << "] }\n";
            for (const Sound& sound : m_Recipes.at(Language).sounds)
                if (sound.category == category)
                    text << "    - { " << Leaf(sound, ++uniqueId, sound.remark ? remarks : i + 2, order++) << " }\n";
        }
        return text.str();
    }

    static std::string Leaf(const Sound& sound, int uniqueId, int parent, int order)
    {
        std::stringstream text;
        text << "m_ID: " << sound.id << ", m_UniqueId: " << uniqueId << ", m_ParentUniqueId: " << parent << ", m_OrderIdx: " << order;
        const std::vector<std::string> clips = sound.Clips();
        text << ", m_AudioData: [";
        for (size_t i = 0; i < clips.size(); ++i)
            text << (i ? ", " : "") << clips[i];
        text << "]";
        if (clips.size() > 1)
            text << ", m_SoundRandomization: yes";
        if (sound.pitch > 0)
            text << ", m_PitchRandomizationValue: " << sound.pitch;
        if (sound.cooldown >= 0)
            text << ", m_NextAllowedAudioDelay: " << sound.cooldown;
        if (sound.loop > 0 && sound.song < 0)
            text << ", m_Loop: yes";
        return text.str();
    }

    const fs::path m_Output;
    const std::string m_Version;                         // of this program, because the output depends on it too
    std::map<std::string, Recipes> m_Recipes;            // by language
    std::map<std::string, std::string> m_Made, m_Wanted; // for each clip, the key of its recipe: as last made, and as it is now
};
}

int main(int count, char** words)
{
    if (count != 3) {
        std::fprintf(stderr, "Usage: soundmaker RECIPES OUTPUT\n");
        return 2;
    }
    try {
        Maker(words[1], words[2]).Run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
