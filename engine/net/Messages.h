#pragma once
#include "engine/core/Core.h"

namespace engine {
// Writes a message's fields, one after the other and without gaps; all numbers little-endian.
// A text or array that is too long throws: leaving it out would shift all that follow.
class NetworkWriter {
public:
    // Packed: small numbers take one byte, negative ones the longest form.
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
    void Count(size_t count, const char* ofWhat); // two bytes

    const std::vector<uint8_t>& Data() const { return m_Bytes; }
    std::vector<uint8_t> Take() { return std::move(m_Bytes); }

private:
    void Plain(uint64_t value, int bytes);

    std::vector<uint8_t> m_Bytes;
};

// What the other side sent makes no sense. The message is dropped, the connection stays.
struct MalformedMessage : Error {
    using Error::Error;
};

// Reads what a NetworkWriter wrote. Its bytes are shared, its place among them is its own, so events keep it and read again.
// Whatever does not fit the bytes throws MalformedMessage.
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
    size_t Count(size_t smallestElement = 1); // checked against the bytes that are left, before memory is taken

    bool IsAtEnd() const { return Left() == 0; }
    size_t Left() const { return m_Bytes ? m_Bytes->size() - m_Position : 0; }
    void Rewind() { m_Position = 0; }

private:
    const uint8_t* Take(size_t count);
    uint64_t Plain(int bytes);

    std::shared_ptr<const std::vector<uint8_t>> m_Bytes;
    size_t m_Position = 0;
};

// Base of all messages; an empty one has no payload.
struct NetworkMessage {
    virtual ~NetworkMessage() = default;
    virtual void Serialize(NetworkWriter&) const {} // runs during the send
    virtual void Deserialize(NetworkReader&) {}
};

bool IsUtf8(std::string_view text);
}
