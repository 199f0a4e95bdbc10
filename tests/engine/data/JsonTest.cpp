#include "engine/data/Json.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
enum class Mood : uint8_t { Calm, Wild = 3 };

struct Played {
    std::string Name;
    Mood Theme = Mood::Calm;
    int PlayCount = 0;
    RECORD(Name, Theme, PlayCount)
};

struct Remembered {
    int Started = 0;
    bool Shown = false;
    float Volume = 1;
    int64_t Time = 0;
    int8_t Small = 0;
    Mood Last = Mood::Calm;
    std::string Guid;
    std::vector<int> Props;
    std::vector<Played> Counts;
    RECORD(Started, Shown, Volume, Time, Small, Last, Guid, Props, Counts)
};
}

TEST(JsonRecords, RecordIsWrittenInFixedFormAndReadBack)
{
    Remembered record;
    EXPECT_EQ(ToJson(record), R"({"Started":0,"Shown":false,"Volume":1,"Time":0,"Small":0,"Last":0,"Guid":"","Props":[],"Counts":[]})");
    record = {-3, true, .1f, 9007199254740993, -7, Mood::Wild, "a\"b\\\n\x01 \xC3\xA4 \xFF", {19, 20}, {{"Pong", Mood::Wild, 2}}};
    EXPECT_EQ(ToJson(record), R"({"Started":-3,"Shown":true,"Volume":0.1,"Time":9007199254740993,"Small":-7,"Last":3,)"
                              "\"Guid\":\"a\\\"b\\\\\\n\\u0001 \xC3\xA4 \xEF\xBF\xBD\",\"Props\":[19,20],"
                              R"("Counts":[{"Name":"Pong","Theme":3,"PlayCount":2}]})");
    Remembered back;
    ASSERT_TRUE(FromJson(ToJson(record), back));
    EXPECT_EQ(ToJson(back), ToJson(record));
}

// Text that an older version, another program or a broken disk may have left.
TEST(JsonRecords, MissingOrInvalidValuesLeaveFieldsUnchanged)
{
    const Remembered before{5, true, .5f, 8, 2, Mood::Wild, "me", {1}, {}};
    struct Case {
        const char *text, *after;
        bool isRead = true;
    } const cases[] = {
        {R"({"Started":6,"Unknown":{"x":[1,{}]}})", R"({"Started":6,)"},
        {R"({"Started":"6","Shown":1,"Volume":true,"Last":2,"Guid":null,"Props":{},"Small":128,"Time":1.5})", R"({"Started":5,)"},
        {R"({"Started":5000000000,"Last":-9223372036854775808})", R"({"Started":5,)"},
        {R"({"Started":1,"Started":2})", R"({"Started":2,)"},
        {R"({"Started":6)", R"({"Started":5,)", false},
        {R"([6])", R"({"Started":5,)", false},
        {"", R"({"Started":5,)", false},
    };
    const std::string rest = R"("Shown":true,"Volume":0.5,"Time":8,"Small":2,"Last":3,"Guid":"me","Props":[1],"Counts":[]})";
    for (const Case& each : cases) {
        Remembered record = before;
        EXPECT_EQ(FromJson(each.text, record), each.isRead) << each.text;
        EXPECT_EQ(ToJson(record), each.after + rest) << each.text;
    }
    Remembered record;
    EXPECT_FALSE(FromJson(std::string(1000000, '['), record));
}

TEST(JsonValues, ParsedJsonKeepsTypesAndOrder)
{
    const char* text = R"({"b":true,"a":[1,-2,0.5,null,"x"],"empty":{}})";
    const std::optional<Json> json = Json::Parse(text);
    ASSERT_TRUE(json);
    EXPECT_EQ(json->Text(), text);
    EXPECT_EQ(std::get<Json::List>(json->Find("a")->value).size(), 5u);
    EXPECT_EQ(Json(Json::Map{{"version", 7}, {"name", "Bob"}}).Text(), R"({"version":7,"name":"Bob"})");
}
