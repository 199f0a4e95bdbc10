#include "engine/net/Messages.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
// A frame with the exact bytes that phone clients written by others send and expect, and the code that writes it and reads it back.
struct GoldenFrame {
    const char* name;
    int16_t type;
    std::vector<uint8_t> payload;
    void (*write)(NetworkWriter&);
    void (*read)(NetworkReader&);
};

const std::vector<GoldenFrame> goldenFrames{
    {"button", 25406, {8}, [](NetworkWriter& w) { w.Byte(8); }, [](NetworkReader& r) { EXPECT_EQ(r.Byte(), 8); }},
    {"introduction",
     25500,
     {0, 0, 0xf4, 0xe2},
     [](NetworkWriter& w) {
         w.Text("");
         w.Int(1234);
     },
     [](NetworkReader& r) {
         EXPECT_EQ(r.Text(), "");
         EXPECT_EQ(r.Int(), 1234);
     }},
    {"player record",
     25501,
     {2, 0, 'a', 'b', 0xfb, 0xff, 0xff, 0xff, 0xff, 0, 0, 1, 2, 0, 'c', 'd', 5, 0, 'e', 'n', '-', 'u', 's'},
     [](NetworkWriter& w) {
         w.Text("ab");
         w.Int(-1);
         w.Bytes({});
         w.Bool(true);
         w.Text("cd");
         w.Text("en-us");
     },
     [](NetworkReader& r) {
         EXPECT_EQ(r.Text(), "ab");
         EXPECT_EQ(r.Int(), -1);
         EXPECT_TRUE(r.Bytes().empty());
         EXPECT_TRUE(r.Bool());
         EXPECT_EQ(r.Text(), "cd");
         EXPECT_EQ(r.Text(), "en-us");
     }},
    {"vibration",
     25400,
     {2, 0, 100, 0xf1, 0x3c, 6, 0, 0, 0},
     [](NetworkWriter& w) {
         w.Longs(std::vector<int64_t>{100, 300});
         w.PlainInt(6);
     },
     [](NetworkReader& r) {
         EXPECT_EQ(r.Longs(), (std::vector<int64_t>{100, 300}));
         EXPECT_EQ(r.PlainInt(), 6);
     }},
    {"control",
     25409,
     {4, 0, 'M', 'a', 'i', 'n', 5, 0, 'P', 'a', 'r', 't', 'y', 0, 0, 0x80, 0x3f, 0},
     [](NetworkWriter& w) {
         w.Text("Main");
         w.Text("Party");
         w.Float(1);
         w.Bool(false);
     },
     [](NetworkReader& r) {
         EXPECT_EQ(r.Text(), "Main");
         EXPECT_EQ(r.Text(), "Party");
         EXPECT_EQ(r.Float(), 1);
         EXPECT_FALSE(r.Bool());
     }},
    {"props",
     25411,
     {3, 0, 19, 20, 21},
     [](NetworkWriter& w) { w.Ints(std::vector<int32_t>{19, 20, 21}); },
     [](NetworkReader& r) { EXPECT_EQ(r.Ints(), (std::vector<int32_t>{19, 20, 21})); }},
};
}

TEST(NetworkMessages, MessagesMatchSampleBytes)
{
    for (const GoldenFrame& golden : goldenFrames) {
        SCOPED_TRACE(golden.name);
        NetworkWriter writer;
        golden.write(writer);
        EXPECT_EQ(writer.Data(), golden.payload);

        NetworkReader reader(golden.payload);
        golden.read(reader);
        EXPECT_TRUE(reader.IsAtEnd());
        for (size_t length = 0; length < golden.payload.size(); ++length) {
            NetworkReader cut({golden.payload.begin(), golden.payload.begin() + length});
            EXPECT_THROW(golden.read(cut), MalformedMessage) << "cut at " << length;
        }
    }
}

TEST(NetworkMessages, NumbersArePackedIntoExpectedBytes)
{
    const std::pair<int64_t, std::vector<uint8_t>> table[] = {
        {240, {240}},
        {241, {0xf1, 1}},
        {2287, {0xf8, 0xff}},
        {2288, {0xf9, 0, 0}},
        {67823, {0xf9, 0xff, 0xff}},
        {67824, {0xfa, 0xf0, 0x08, 0x01}},
        {16777215, {0xfa, 0xff, 0xff, 0xff}},
        {16777216, {0xfb, 0, 0, 0, 1}},
        {1ll << 32, {0xfc, 0, 0, 0, 0, 1}},
        {(1ll << 48) - 1, {0xfd, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff}},
        {1ll << 48, {0xfe, 0, 0, 0, 0, 0, 0, 1}},
        {-1, {0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff}},
    };
    for (const auto& [value, bytes] : table) {
        NetworkWriter writer;
        writer.Long(value);
        EXPECT_EQ(writer.Data(), bytes) << value;
        EXPECT_EQ(NetworkReader(bytes).Long(), value);
        if (value >= 0 && value < 1ll << 31)
            EXPECT_EQ(NetworkReader(bytes).Int(), value);
    }
}

TEST(NetworkMessages, MalformedMessagesThrow)
{
    const std::pair<std::vector<uint8_t>, void (*)(NetworkReader&)> table[] = {
        {{0xf1, 16}, [](NetworkReader& r) { r.Byte(); }},               // 256 is too large for a byte
        {{1, 0, 0xff}, [](NetworkReader& r) { r.Text(); }},             // invalid UTF-8
        {{2, 0, 0xc0, 0x80}, [](NetworkReader& r) { r.Text(); }},       // overlong encoding
        {{3, 0, 0xed, 0xa0, 0x80}, [](NetworkReader& r) { r.Text(); }}, // lone surrogate
        {{2, 0, 'a', 0xc3}, [](NetworkReader& r) { r.Text(); }},        // ends within a character
        {{0xff, 0xff, 1, 2, 3}, [](NetworkReader& r) { r.Ints(); }},    // announces 65535 numbers
        {{0xff, 0xff, 1, 2, 3}, [](NetworkReader& r) { r.Longs(); }},
    };
    for (const auto& [bytes, read] : table) {
        NetworkReader reader(bytes);
        EXPECT_THROW(read(reader), MalformedMessage) << testing::PrintToString(bytes);
    }
    const std::vector<uint8_t> letters{8, 0, 'a', 0xc3, 0xa4, 0xf0, 0x9f, 0x8d, 0x8c, '!'};
    EXPECT_EQ(NetworkReader(letters).Text(), "aä🍌!");

    NetworkWriter writer;
    EXPECT_THROW(writer.Text(std::string(32768, 'a')), Error);
    EXPECT_THROW(writer.Bytes(std::vector<uint8_t>(65536)), Error);
}
