#include "AudioHelper.h"
#include "engine/ui/Events.h"
#include "game/foundation/D.h"
#include "game/foundation/RididiEnvironment.h"

using AudioList::Sounds;

PlayConfig HelperPlayConfig::ToPlayConfig() const
{
    return {.SoundID = std::string(AudioList::Get(sound)), .Volume = volume, .Delay = delay};
}

AudioClipHandle AudioHelper::PlayAudio(const PlayConfig& config)
{
    const Ref<GlobalAudioManager> manager = GlobalAudioManager::Instance();
    return manager ? manager->PlayAudio(config) : AudioClipHandle();
}
AudioClipHandle AudioHelper::PlayAudio(Sounds sound) { return PlayAudio(PlayConfig{.SoundID = std::string(AudioList::Get(sound))}); }
AudioClipHandle AudioHelper::PlayAudio(Sounds sound, const AudioClipHandle& oldHandle)
{
    StopAudio(oldHandle);
    return PlayAudio(sound);
}
AudioClipHandle AudioHelper::PlayOneOf(std::initializer_list<Sounds> sounds)
{
    return PlayAudio(sounds.begin()[Random::cosmetic.Range(0, static_cast<int>(sounds.size()))]);
}
AudioClipHandle AudioHelper::PlayAudio(std::string_view member)
{
    if (const auto sound = ParseEnum<Sounds>(member, true))
        return PlayAudio(*sound);
    throw Error("there is no sound '" + std::string(member) + "' in AudioList.inc or AudioNamed.inc");
}
AudioClipHandle AudioHelper::PlayAudio(const HelperPlayConfig& config)
{
    return config.sound == Sounds::NONE ? AudioClipHandle() : PlayAudio(config.ToPlayConfig());
}
bool AudioHelper::CanPlay(Sounds sound)
{
    const Ref<GlobalAudioManager> manager = GlobalAudioManager::Instance();
    return !manager || manager->CanPlay(std::string(AudioList::Get(sound)));
}
void AudioHelper::PlayControl(Sounds sound)
{
    static double last = -Infinity;
    const Ref<EventSystem> events = EventSystem::Current();
    // A mouse button selects a control when pressed and clicks it when released. Play only one sound for both. Phones have no sound for
    // the selection, so they need no such pause, which would swallow the sounds of fast taps.
    const bool isByMouse = !RididiEnvironment::IsClient() && events && !events->ShowsSelection();
    const double since = Time::real - last;
    if (since >= 0 && since <= (isByMouse ? .25 : 0))
        return;
    last = Time::real;
    PlayAudio(sound);
}
AudioClipHandle AudioHelper::GetAudio(Sounds sound, Ref<Transform> target)
{
    return PlayAudio(PlayConfig{.SoundID = std::string(AudioList::Get(sound)), .StartPaused = true, .Target = target});
}

AudioClipHandle AudioHelper::StopAudio(const AudioClipHandle& handle)
{
    if (!handle)
        D::AudioWarning("Trying to stop null AudioClipHandle!");
    handle.StopAndRelease();
    return {};
}
AudioClipHandle AudioHelper::StopAudioFadeout(const AudioClipHandle& handle, float fadeOut)
{
    if (!handle)
        D::AudioWarning("Trying to stop null AudioClipHandle!");
    handle.ChangeVolume(ValueCurve::EaseInOut(0, 1, fadeOut, 0), fadeOut, true);
    return {};
}

void AudioHelper::SetMixerParameter(std::string_view name, float decibels)
{
    if (const auto manager = GlobalAudioManager::Instance())
        manager->SetMixerParameter(name, decibels);
}
float AudioHelper::LinearToDecibel(float linear, float baseValue) { return linear == 0 ? -80 : 20 * std::log10(linear) + baseValue; }

void AudioHelper::ChangeMusic(Sounds music, bool switchTrack, float fadeout)
{
    D::AudioLog("Changing music to " + std::string(EnumName(music)) + " fadeout old one " + ToText(fadeout));
    BREvents::Raise(ChangeMusicEvent{.MusicId = music, .FadeOut = fadeout, .SwitchTrack = switchTrack});
}
void AudioHelper::ChangeAmbient(Sounds ambient)
{
    D::AudioLog("Changing ambient to " + std::string(EnumName(ambient)));
    BREvents::Raise(ChangeAmbientEvent{.AmbientId = ambient});
}

Sounds AudioHelper::ReplaceDummy(Sounds dummy, const std::string& toUse)
{
    const std::string id(AudioList::Get(dummy));
    if (id.find("Dummy") == id.npos) {
        D::AudioError("Sound is not a dummy sound and cannot be replaced with a correct one: " + id);
        return Sounds::NONE;
    }
    const std::string member = UpperCase(ReplaceAll(id, "Dummy", toUse));
    if (const auto sound = ParseEnum<Sounds>(member))
        return *sound;
    D::AudioError("Undefined value for : " + member);
    return Sounds::NONE;
}

static std::string ThemeId(Sounds sound, ETheme theme)
{
    return EThemeExtensions::ReplaceDummyToTheme(theme, std::string(AudioList::Get(sound)));
}
AudioClipHandle AudioHelper::PlayThemeAudio(Sounds sound, ETheme theme) { return PlayAudio(PlayConfig{.SoundID = ThemeId(sound, theme)}); }
void AudioHelper::PlayThemeMusic(Sounds sound, ETheme theme, bool switchTrack)
{
    if (const auto music = ParseEnum<Sounds>(ThemeId(sound, theme), true))
        ChangeMusic(*music, switchTrack, .5f);
}
void AudioHelper::PlayThemeAmbience(Sounds sound, ETheme theme)
{
    if (const auto ambient = ParseEnum<Sounds>(ThemeId(sound, theme), true))
        ChangeAmbient(*ambient);
}
