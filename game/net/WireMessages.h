#pragma once
#include "engine/net/Messages.h"

using namespace engine;

// A message lists its fields once, in the order in which they are sent: FIELDS(PanelId, ItemId, Value, Instant).
// Small numbers take fewer bytes. Phone programs written by others depend on every byte.
namespace wire {
inline void Write(NetworkWriter& to, bool value) { to.Bool(value); }
inline void Write(NetworkWriter& to, uint8_t value) { to.Byte(value); }
inline void Write(NetworkWriter& to, int32_t value) { to.Int(value); }
inline void Write(NetworkWriter& to, float value) { to.Float(value); }
inline void Write(NetworkWriter& to, const std::string& value) { to.Text(value); }
inline void Write(NetworkWriter& to, const std::vector<uint8_t>& value) { to.Bytes(value); }
inline void Write(NetworkWriter& to, const std::vector<int32_t>& value) { to.Ints(value); }

inline void Read(NetworkReader& from, bool& value) { value = from.Bool(); }
inline void Read(NetworkReader& from, uint8_t& value) { value = from.Byte(); }
inline void Read(NetworkReader& from, int32_t& value) { value = from.Int(); }
inline void Read(NetworkReader& from, float& value) { value = from.Float(); }
inline void Read(NetworkReader& from, std::string& value) { value = from.Text(); }
inline void Read(NetworkReader& from, std::vector<uint8_t>& value) { value = from.Bytes(); }
inline void Read(NetworkReader& from, std::vector<int32_t>& value) { value = from.Ints(); }

template<class... Fields>
void WriteAll(NetworkWriter& to, const Fields&... fields)
{
    (Write(to, fields), ...);
}
template<class... Fields>
void ReadAll(NetworkReader& from, Fields&... fields)
{
    (Read(from, fields), ...);
}
}
#define FIELDS(...)                                                                                                                        \
    void Serialize(NetworkWriter& to) const override { wire::WriteAll(to, __VA_ARGS__); }                                                  \
    void Deserialize(NetworkReader& from) override { wire::ReadAll(from, __VA_ARGS__); }

// Which side sends a message. Each side accepts only messages of the other one, so that no phone can overwrite the host's records.
enum class Sender { Phone, Host, Nobody };

// A message that delays the host's frame by milliseconds has a `minInterval`: the host waits this many seconds before it handles the same
// phone's next message of this type. If several arrive meanwhile, only the newest counts.

struct LevelMessage : NetworkMessage {};

enum class EVibrationDurations : int32_t { BRIEF, VERY_SHORT, SHORT, MEDIUM, LONG, VERY_LONG, DEFAULT };

struct VibrateMessage : LevelMessage {
    static constexpr Sender sender = Sender::Host;
    static constexpr size_t LongestPattern = 100;

    std::vector<int64_t> Pattern; // milliseconds, or empty
    EVibrationDurations Duration = EVibrationDurations::BRIEF;

    void Serialize(NetworkWriter& to) const override;
    void Deserialize(NetworkReader& from) override;
};

struct AvatarPhotoDataMessage : NetworkMessage {
    std::vector<uint8_t> PhotoData; // JPEG
    FIELDS(PhotoData)
};
struct PhotoTakenMessage : AvatarPhotoDataMessage {
    static constexpr Sender sender = Sender::Phone;
    static constexpr float minInterval = .5f;
};

struct CustomizeAvatarMessage : NetworkMessage {
    static constexpr Sender sender = Sender::Nobody; // it only reserves its message number
};

struct AvatarDataMessage : NetworkMessage {
    static constexpr Sender sender = Sender::Phone;
    static constexpr float minInterval = .5f;
    std::vector<uint8_t> PhotoData; // JPEG
    std::string Name;
    FIELDS(PhotoData, Name)
};

struct ClientBackgroundModeChangedMessage : NetworkMessage {
    static constexpr Sender sender = Sender::Phone;
    bool InBackground = false;
    FIELDS(InBackground)
};

struct ButtonDownMessage : NetworkMessage {
    static constexpr Sender sender = Sender::Phone;
    uint8_t ButtonId = 0;
    FIELDS(ButtonId)
};
struct ButtonUpMessage : NetworkMessage {
    static constexpr Sender sender = Sender::Phone;
    uint8_t ButtonId = 0;
    FIELDS(ButtonId)
};

struct LoadSceneMessage : LevelMessage {
    static constexpr Sender sender = Sender::Phone;
    uint8_t LevelId = 0, ThemeId = 0, Mode = 0; // index in the catalogue, ETheme, EGameMode
    FIELDS(LevelId, ThemeId, Mode)
};

struct ControlMessage : LevelMessage {
    static constexpr Sender sender = Sender::Phone;
    std::string PanelId, ItemId;
    float Value = 0;      // buttons: 1 pressed, 0 released; sliders: their value
    bool Instant = false; // acts immediately, without holding the button
    FIELDS(PanelId, ItemId, Value, Instant)
};

struct CustomGameMessage : LevelMessage {
    static constexpr Sender sender = Sender::Phone;
    std::string Level;
    uint8_t ThemeId = 0; // ETheme
    FIELDS(Level, ThemeId)
};

struct PropsChangedMessage : LevelMessage {
    static constexpr Sender sender = Sender::Phone;
    static constexpr float minInterval = .1f;
    std::vector<int32_t> PropIds; // EAvatarPropId
    FIELDS(PropIds)
};

struct ByteArrayMessage : NetworkMessage {
    static constexpr Sender sender = Sender::Nobody;
    std::vector<uint8_t> Value;
    FIELDS(Value)
};

struct StarGainedMessage : LevelMessage {
    static constexpr Sender sender = Sender::Host;
    int32_t StarGained = 0;
    FIELDS(StarGained)
};
