#include "Messages.h"

namespace engine {
void NetworkWriter::Plain(uint64_t value, int bytes)
{
    for (int i = 0; i < bytes; ++i)
        m_Bytes.push_back(static_cast<uint8_t>(value >> 8 * i));
}

void NetworkWriter::Long(int64_t signedValue)
{
    const uint64_t value = signedValue;
    if (value <= 240)
        PlainByte(value);
    else if (value <= 2287) {
        PlainByte((value - 240) / 256 + 241);
        PlainByte((value - 240) % 256);
    } else if (value <= 67823) {
        PlainByte(249);
        PlainByte((value - 2288) / 256);
        PlainByte((value - 2288) % 256);
    } else {
        const int bytes = std::max<int>(3, (std::bit_width(value) + 7) / 8);
        PlainByte(250 + bytes - 3);
        Plain(value, bytes);
    }
}

void NetworkWriter::Count(size_t count, const char* ofWhat)
{
    if (count > 0xffff)
        throw Error(std::to_string(count) + " " + ofWhat + " are too many for one message");
    Plain(count, 2);
}

void NetworkWriter::Text(std::string_view value)
{
    if (value.size() > 32767)
        throw Error("a text of " + std::to_string(value.size()) + " bytes is too long for a message");
    Plain(value.size(), 2);
    m_Bytes.insert(m_Bytes.end(), value.begin(), value.end());
}

void NetworkWriter::Bytes(std::span<const uint8_t> values)
{
    Count(values.size(), "bytes");
    m_Bytes.insert(m_Bytes.end(), values.begin(), values.end());
}

void NetworkWriter::Ints(std::span<const int32_t> values)
{
    Count(values.size(), "numbers");
    for (int32_t value : values)
        Int(value);
}

void NetworkWriter::Longs(std::span<const int64_t> values)
{
    Count(values.size(), "numbers");
    for (int64_t value : values)
        Long(value);
}

NetworkReader::NetworkReader(std::vector<uint8_t> bytes) : m_Bytes(std::make_shared<const std::vector<uint8_t>>(std::move(bytes))) {}

const uint8_t* NetworkReader::Take(size_t count)
{
    if (count > Left())
        throw MalformedMessage("the message ends within a field");
    const uint8_t* bytes = m_Bytes ? m_Bytes->data() + m_Position : nullptr;
    m_Position += count;
    return bytes;
}

uint64_t NetworkReader::Plain(int count)
{
    const uint8_t* bytes = Take(count);
    uint64_t value = 0;
    for (int i = 0; i < count; ++i)
        value |= static_cast<uint64_t>(bytes[i]) << 8 * i;
    return value;
}

int64_t NetworkReader::Long()
{
    const uint64_t first = PlainByte();
    if (first <= 240)
        return first;
    if (first <= 248)
        return 240 + 256 * (first - 241) + PlainByte();
    if (first == 249) {
        const uint64_t high = PlainByte();
        return 2288 + 256 * high + PlainByte();
    }
    return Plain(first - 250 + 3);
}

int32_t NetworkReader::Int()
{
    // If the first byte is 251 or more, always read four bytes: 32-bit numbers have no longer form.
    if (Left() && (*m_Bytes)[m_Position] >= 251) {
        Take(1);
        return PlainInt();
    }
    return static_cast<int32_t>(Long());
}

uint8_t NetworkReader::Byte()
{
    const uint32_t value = Int();
    if (value > 255)
        throw MalformedMessage(std::to_string(value) + " is too large for a byte");
    return value;
}

size_t NetworkReader::Count(size_t smallestElement)
{
    const size_t count = Plain(2);
    if (count * smallestElement > Left())
        throw MalformedMessage("the message ends within a text or a list");
    return count;
}

std::string NetworkReader::Text()
{
    const size_t count = Count();
    const auto* bytes = reinterpret_cast<const char*>(Take(count));
    std::string text(bytes, count);
    if (count > 32767 || !IsUtf8(text))
        throw MalformedMessage("a text is too long or is not valid UTF-8");
    return text;
}

std::vector<uint8_t> NetworkReader::Bytes()
{
    const size_t count = Count();
    const uint8_t* bytes = Take(count);
    return {bytes, bytes + count};
}

std::vector<int32_t> NetworkReader::Ints()
{
    std::vector<int32_t> values(Count());
    for (int32_t& value : values)
        value = Int();
    return values;
}

std::vector<int64_t> NetworkReader::Longs()
{
    std::vector<int64_t> values(Count());
    for (int64_t& value : values)
        value = Long();
    return values;
}

bool IsUtf8(std::string_view text)
{
    for (size_t i = 0; i < text.size();) {
        const uint8_t first = text[i++];
        if (first < 0x80)
            continue;
        const int more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : 1;
        if (first < 0xc2 || first > 0xf4 || i + more > text.size())
            return false;
        uint32_t letter = first & (0x3f >> more);
        for (int k = 0; k < more; ++k, ++i) {
            const uint8_t next = text[i];
            if ((next & 0xc0) != 0x80)
                return false;
            letter = letter << 6 | (next & 0x3f);
        }
        static constexpr uint32_t smallest[] = {0, 0x80, 0x800, 0x10000};
        if (letter < smallest[more] || letter > 0x10ffff || (letter >= 0xd800 && letter < 0xe000))
            return false;
    }
    return true;
}
}
