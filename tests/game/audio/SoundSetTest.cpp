#include "engine/data/Yaml.h"
#include "game/audio/AudioList.h"
#include "tests/watch/ListenToSounds.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
// A sound's entry in the list of categories.
struct ListedSound {
    std::vector<std::string> clips;
    float pitch = 0;
};

std::map<std::string, ListedSound> ReadList()
{
    const YamlFile file(Files::Read("templates/Sounds.yaml").value_or(""), "Sounds");
    std::map<std::string, ListedSound> list;
    for (const auto [number, category] : file.Root().Find("AudioManagerData").Find("m_SavedTree")) {
        ListedSound sound;
        for (const auto [index, clip] : category.Find("m_AudioData"))
            sound.clips.emplace_back(clip.Text());
        if (const Yaml pitch = category.Find("m_PitchRandomizationValue"))
            pitch.Read(sound.pitch);
        list[std::string(category.Find("m_ID").Text())] = sound;
    }
    return list;
}

float LengthOf(const std::string& clip)
{
    for (const char* bundle : {"AudioServer", "AudioServer_en-gb"})
        if (const SoundReader file(Files::Find("Bundles/" + std::string(bundle) + "/" + clip + ".ogg")); file.IsSound())
            return file.Frames() / static_cast<float>(file.Rate());
    return 0;
}
}

TEST(SoundSet, EverySoundHasClipsAndUniqueNumber)
{
    const auto list = ReadList();
    std::set<int64_t> numbers;
    for (const EnumMember& sound : AudioList::Members()) {
        EXPECT_TRUE(numbers.insert(sound.value).second) << sound.name << " has the number of another sound";
        const std::string id(AudioList::Get(static_cast<AudioList::Sounds>(sound.value)));
        if (id.empty() || id.find("Dummy") != id.npos) // no sound, or a placeholder for a theme or an ape
            continue;
        const auto listed = list.find(id);
        if (listed == list.end() || listed->second.clips.empty()) {
            ADD_FAILURE() << id << " is not defined in content/sounds/";
            continue;
        }
        for (const std::string& clip : listed->second.clips) {
            const float seconds = LengthOf(clip);
            EXPECT_GT(seconds, 0) << clip << " is missing";
            // A sound is released after its usual length, whatever its pitch.
            EXPECT_TRUE(listed->second.pitch == 0 || seconds < .55f) << clip << " is too long for a random pitch";
        }
    }
}

// IDs must match exactly: a sound that is not found stays silent.
TEST(SoundSet, AnimationClipsReferToExistingSounds)
{
    const auto list = ReadList();
    int count = 0;
    for (const std::string& file : Files::List("clips", ".yaml")) {
        std::istringstream words(Files::Read(file).value_or(""));
        for (std::string word; words >> word;)
            if (word == "PlaySound" && words >> word) {
                EXPECT_TRUE(list.contains(word)) << word << " in " << file;
                ++count;
            }
    }
    EXPECT_GT(count, 0) << "no animation clip plays a sound";
}

TEST(SoundSet, SoundsHaveConfiguredLoudnessAndNoFaults)
{
    const std::vector<HeardSound> sounds = ListenToSounds();
    EXPECT_FALSE(sounds.empty());
    for (const HeardSound& sound : sounds) {
        EXPECT_EQ(sound.Faults(), "") << sound.clip;
        if (sound.clip.find("_Music") != sound.clip.npos || sound.clip.ends_with("_GetStarted")) {
            // 1.2 s: parts follow each other at multiples of this.
            EXPECT_EQ(sound.frames % 57600, 0) << sound.clip << " would leave the beat";
            EXPECT_EQ(sound.channels, 2) << sound.clip;
        }
    }
}

TEST(SoundSet, TimedSoundsHaveExpectedLength)
{
    EXPECT_FLOAT_EQ(LengthOf("GEN_Client_Ready_Fill"), 1);
    EXPECT_FLOAT_EQ(LengthOf("BOARD_DICE_SHAKE"), 2);
    EXPECT_FLOAT_EQ(LengthOf("BOARD_Randomizer_Start"), 2.85f);
    EXPECT_LT(LengthOf("GEN_Reverse_Record"), .5f);
}
