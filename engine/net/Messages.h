#pragma once
#include "engine/core/Core.h"

namespace engine {
// Writes a message's fields one after the other, without padding; all numbers are little-endian.
// Throws when a text or array is too long, because leaving it out would shift all fields after it.
class NetworkWriter {
public:
    // Packed (variable length): small numbers take one byte, negative ones the maximum.
    void Byte(uint8_t value) { Long(value); }
    void Int(int32_t value) { Long(static_cast<uint32_t>(value)); }
    void Long(int64_t value);

    void PlainByte(uint8_t value) { m_Bytes.push_back(value); }
    void PlainInt(int32_t value) { Plain(static_cast<uint32_t>(value), 4); }
    void Float(float value) { Plain(std::bit_cast<uint32_t>(value), 4); }
    void Bool(bool value) { m_Bytes.push_back(value ? 1 : 0); }

    void Text(std::string_view value); // at most 32767 bytes
    void Bytes(std::span<const uint8_t> values);
    void Ints(std::span<const int32_t> values);   // packed
    void Longs(std::span<const int64_t> values);  // packed
    void Count(size_t count, const char* ofWhat); // a list's length, in two bytes

    const std::vector<uint8_t>& Data() const { return m_Bytes; }
    std::vector<uint8_t> Take() { return std::move(m_Bytes); }

private:
    void Plain(uint64_t value, int bytes);

    std::vector<uint8_t> m_Bytes;
};

// Thrown when received data is invalid. The message is dropped, the connection stays open.
struct MalformedMessage : Error {
    using Error::Error;
};

// Reads what a NetworkWriter wrote. Copies share the bytes but have their own read position, so events can keep one and read it again.
// Throws MalformedMessage when the bytes do not contain what is read.
class NetworkReader {
public:
    NetworkReader() = default;
    explicit NetworkReader(std::vector<uint8_t> bytes);

    uint8_t Byte();
    int32_t Int();
    int64_t Long();

    uint8_t PlainByte() { return *Take(1); }
    int32_t PlainInt() { return static_cast<int32_t>(Plain(4)); }
    float Float() { return std::bit_cast<float>(static_cast<uint32_t>(Plain(4))); }
    bool Bool() { return PlainByte() == 1; }

    std::string Text();
    std::vector<uint8_t> Bytes();
    std::vector<int32_t> Ints();
    std::vector<int64_t> Longs();
    size_t Count(size_t smallestElement = 1); // checked against the remaining bytes before memory is allocated

    bool IsAtEnd() const { return Left() == 0; }
    size_t Left() const { return m_Bytes ? m_Bytes->size() - m_Position : 0; }
    void Rewind() { m_Position = 0; }

private:
    const uint8_t* Take(size_t count);
    uint64_t Plain(int bytes);

    std::shared_ptr<const std::vector<uint8_t>> m_Bytes;
    size_t m_Position = 0;
};

// Base class of all messages. A message without fields has no payload.
struct NetworkMessage {
    virtual ~NetworkMessage() = default;
    virtual void Serialize(NetworkWriter&) const {} // called inside Connection::Send
    virtual void Deserialize(NetworkReader&) {}
};

bool IsUtf8(std::string_view text);
}
