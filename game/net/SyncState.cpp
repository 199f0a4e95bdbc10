#include "SyncState.h"
#include "game/foundation/D.h"
#include "SyncProperties.h"

void synced::Write(NetworkWriter& to, const std::optional<std::string>& value)
{
    to.Bool(value.has_value());
    if (value)
        to.Text(*value);
}

void synced::Read(NetworkReader& from, std::optional<std::string>& value)
{
    value = from.Bool() ? std::optional(from.Text()) : std::nullopt;
}

void synced::Write(NetworkWriter& to, const SyncArray<uint8_t>& value) { to.Bytes(*value); }

void synced::Read(NetworkReader& from, SyncArray<uint8_t>& value)
{
    std::vector<uint8_t> bytes = from.Bytes();
    value = bytes.empty() ? SyncArray<uint8_t>() : SyncArray<uint8_t>(std::move(bytes));
}

void synced::Write(NetworkWriter& to, const SyncArray<std::string>& value)
{
    to.Count(value->size(), "texts");
    for (const std::string& text : *value)
        to.Text(text);
}

void synced::Read(NetworkReader& from, SyncArray<std::string>& value)
{
    std::vector<std::string> texts(from.Count(2)); // at least 2 bytes each: the length of the text
    for (std::string& text : texts)
        text = from.Text();
    value = texts.empty() ? SyncArray<std::string>() : SyncArray<std::string>(std::move(texts));
}

std::string synced::Text(const SyncArray<uint8_t>& value)
{
    std::string text;
    for (uint8_t number : *value)
        text += (text.empty() ? "" : " ") + std::to_string(number);
    return text;
}

std::string synced::Text(const SyncArray<std::string>& value)
{
    std::string text;
    for (const std::string& part : *value)
        text += (text.empty() ? "" : " ") + part;
    return text;
}

std::vector<SyncProperty> SortedByName(std::vector<SyncProperty> own, const std::vector<SyncProperty>& ofBase)
{
    own.insert(own.end(), ofBase.begin(), ofBase.end());
    std::sort(own.begin(), own.end(), [](const SyncProperty& a, const SyncProperty& b) { return a.name < b.name; });
    return own;
}

std::vector<SyncProperty> SyncState::OwnProperties()
{
    return {Synced<&SyncState::PlayerIndex>("PlayerIndex"), Synced<&SyncState::OrderedPlayersGuids>("OrderedPlayersGuids")};
}

bool SyncState::IsEqual(const SyncState& other) const
{
    return PlayerIndex == other.PlayerIndex && OrderedPlayersGuids.HasEqualValues(other.OrderedPlayersGuids);
}

void SyncState::CopyState(const SyncState& other)
{
    PlayerIndex = other.PlayerIndex;
    OrderedPlayersGuids = other.OrderedPlayersGuids;
}

void SyncState::SetClean()
{
    if (!m_LastState)
        m_LastState = Clone();
    m_LastState->CopyState(*this);
}

void SyncState::Serialize(NetworkWriter& to) const
{
    const std::vector<SyncProperty>& properties = Properties();
    for (size_t index = 0; index < properties.size(); ++index) {
        if (serializeChangesOnly && m_LastState && properties[index].isUnchanged(*this, *m_LastState))
            continue;
        to.PlainByte(index);
        properties[index].write(*this, to);
    }
}

void SyncState::Deserialize(NetworkReader& from)
{
    const std::vector<SyncProperty>& properties = Properties();
    try {
        while (!from.IsAtEnd()) {
            const size_t index = from.PlainByte();
            if (index >= properties.size())
                return;
            properties[index].read(*this, from);
        }
    } catch (const MalformedMessage&) {
    }
}

NetworkReader SyncState::SerializeTest(bool changesOnly)
{
    serializeChangesOnly = changesOnly;
    NetworkWriter writer;
    Serialize(writer);
    return NetworkReader(writer.Take());
}

bool SyncState::IsSynchronizablePartEqualTo(const SyncState& other) const
{
    const std::vector<SyncProperty>& properties = Properties();
    return std::all_of(properties.begin(), properties.end(), [&](const SyncProperty& property) { return property.isEqual(*this, other); });
}

void SyncState::Print() const
{
    for (const SyncProperty& property : Properties())
        D::NetLogFormat("{0}={1}", property.name, property.text(*this));
}
