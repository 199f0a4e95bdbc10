#include "WireMessages.h"

void VibrateMessage::Serialize(NetworkWriter& to) const
{
    to.Longs(Pattern);
    to.PlainInt(static_cast<int32_t>(Duration));
}

void VibrateMessage::Deserialize(NetworkReader& from)
{
    Pattern = from.Longs();
    Duration = static_cast<EVibrationDurations>(from.PlainInt());
    if (Pattern.size() > LongestPattern)
        throw MalformedMessage("the vibration pattern is too long");
}
