#include "AudioClip.h"
#include "engine/data/AssetFolder.h"
#include "engine/data/Files.h"
#include "SoundReader.h"

namespace engine {
REGISTER(AudioClip)

static const AssetFolder<AudioClip> clips("sounds", ".ogg",
                                          [](const std::string& path, AudioClip& made) { made.SetFile(Files::Find(path)); });

void AudioClip::SetFile(std::string path)
{
    const SoundReader reader(path);
    if (!reader.IsSound())
        throw Error("'" + path + "' is not a sound file with one or two channels");
    length = reader.Frames() / static_cast<float>(reader.Rate());
    m_Path = std::move(path);
}

Ref<AudioClip> AudioClip::FromSamples(std::string name, Samples samples)
{
    Ref<AudioClip> clip = New<AudioClip>();
    clip->name = std::move(name);
    clip->length = samples.Frames() / static_cast<float>(samples.rate);
    clip->m_Samples = std::make_shared<Samples>(std::move(samples));
    return clip;
}

void AudioClip::LoadSamples()
{
    if (!m_Samples && !m_Path.empty())
        m_Samples = DecodeBeginning(m_Path);
}

AudioClip::Loading AudioClip::LoadSamplesAsync()
{
    Loading loading;
    if (m_Samples || m_Path.empty())
        return loading;
    loading.m_IsActive = std::make_shared<bool>(true);
    DecodeAsync(m_Path, [clip = Ref(this), isActive = loading.m_IsActive](std::shared_ptr<const Samples> samples) {
        if (clip && !clip->m_Samples)
            clip->m_Samples = samples;
        *isActive = false;
    });
    return loading;
}

void AudioClip::UnloadSamples()
{
    if (!m_Path.empty())
        m_Samples = nullptr;
}
}
