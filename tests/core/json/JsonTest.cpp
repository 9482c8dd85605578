#include <gtest/gtest.h>

#include "core/json/JsonConvert.h"

namespace client {
namespace {

/// The JSON as it was read, or the place and text of the error.
std::string Read(std::string_view text) {
    try {
        return JsonConvert::AnalysisJson(text).ToString();
    } catch (const JsonAnalysisException& exception) {
        return std::to_string(exception.index) + " " + exception.what();
    }
}

TEST(Json, ReadsWhatTheServersWriteAndKeepsTextsRaw) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"{}", "{}"},
        {"[]", "[]"},
        {" \t\r\n\xC2\xA0\xE3\x80\x80[ 1 , 2 ] and more", "[1,2]"},
        {"[1,]", "[1]"},
        {R"({"x":"1", "y" : 2, "a":[true, false, null, {}, []]})", R"({"x":"1","y":2,"a":[true,false,null,{},[]]})"},
        {R"(?"x":1})", R"({"x":1})"},
        {"[\"\\\"\\\\\\/\\u00e9\\x\t\"]", "[\"\\\"\\\\\\/\\u00e9\\x\t\"]"},
        {"[00012, -0, 1., -.5, 0.1]", "[12,-0,1,-0.5,0.1]"},
        {"[123456789012345, 1234567890123456, 0.0001, 0.00001, 0.1234567890123456]",
         "[123456789012345,1.23456789012346E+15,0.0001,1E-05,0.123456789012346]"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(Read(text), expected) << text;
}

TEST(Json, SaysWhatIsWrongAndWhere) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"[1 2]", "3 不能识别的字符“2”！"},
        {"[\"é😀\" 中]", "7 不能识别的字符“中”！"},    // counted in 16-bit units
        {R"({"a":1,})", "7 不能识别的字符“}”！应为“\"”"},
        {R"({"a" 1})", "5 不能识别的字符“1”！"},
        {R"({"a":1,"a":2})", "10 已经添加键值：“a”"},
        {"[1e5]", "2 不能识别的字符“e”！"},
        {"[+1]", "1 未知Element“+”应该为【[、{、\"、true、false、null】"},
        {"[1.2.3]", "6 不能识别的数字类型！"},
        {"[-]", "2 不能识别的数字类型！"},
        {"[\"a\nb\"]", "3 传入的JSON字符串内容中不允许有换行！"},
        {R"(["\u00g9"])", "6 不是有效的Unicode字符！"},
        {R"(["\)", "2 未知的结尾！"},
        {"[trve]", "3 读取布尔值出错！"},
        {"[fals3]", "5 读取布尔值出错！"},
        {"[nil]", "2 读取null出错！"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(Read(text), expected) << text;

    // A text that is cut off anywhere is invalid.
    constexpr std::string_view whole = R"({"a":["\u00e9",-1.5,true,null],"b":{"c":false}})";
    EXPECT_EQ(Read(whole), whole);
    for (std::size_t length = 0; length < whole.size(); ++length)
        EXPECT_THROW(JsonConvert::AnalysisJson(whole.substr(0, length)), JsonAnalysisException) << length;
}

TEST(Json, NestsDeeplyButNotEndlessly) {
    const auto nest = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_EQ(Read(nest(512)), nest(512));
    EXPECT_EQ(Read(nest(513)), "512 嵌套超过512层！");
    EXPECT_NE(Read(std::string(1000000, '[')), "");
}

TEST(Json, FindsValuesByTheirPath) {
    const JsonElement root = JsonConvert::AnalysisJson(R"({"a":{"b":true,"list":["x","y"]},"n":123,"t":"1"})");
    const JsonObject& object = *root.AsObject();
    EXPECT_EQ(*object.GetValue({"a", "b"}), true);
    EXPECT_EQ(object.GetValue({"a"})->ToString(), R"({"b":true,"list":["x","y"]})");
    EXPECT_EQ(object.GetValue({"n"})->ToString(), "123");
    EXPECT_EQ(object.GetValue({"t"})->ToString(), "1");
    EXPECT_EQ(object.GetValue({"n", "b"}), nullptr);
    EXPECT_EQ(object.GetValue({"a", "c"}), nullptr);
    EXPECT_EQ(object.GetValue({}), nullptr);
    EXPECT_EQ(object.GetArrayValue({"a", "list"})->at(1).ToString(), "y");
    EXPECT_EQ(object.GetArrayValue({"a", "b"}), nullptr);
}

TEST(Json, EqualValuesAreEqualWhateverTheOrderOfTheirMembers) {
    const auto read = [](const char* text) { return JsonConvert::AnalysisJson(text); };
    const JsonElement value = read(R"({"a":1,"b":[null,"x"]})");
    EXPECT_EQ(value, read(R"({"b":[null,"x"],"a":1.0})"));
    EXPECT_EQ(value.GetHashCode(), read(R"({"b":[null,"x"],"a":1.0})").GetHashCode());
    for (const char* other :
         {R"({"a":1})", R"({"a":1,"b":[null]})", R"({"a":1,"b":[null,"x"],"c":1})", R"({"a":"1","b":[null,"x"]})"})
        EXPECT_FALSE(value == read(other)) << other;

    JsonObject object = *value.AsObject();
    EXPECT_THROW(object.Add("a", 5.0), std::invalid_argument);
    EXPECT_TRUE(object.Remove("a"));
    object.Add("a", 5.0);
    EXPECT_EQ(JsonElement(object).ToString(), R"({"b":[null,"x"],"a":5})");
}

TEST(Json, FindsDoubleKeysAmongMany) {
    std::string text = "{";
    for (int i = 0; i < 100; ++i) text += "\"key number " + std::to_string(i) + "\":0,";
    EXPECT_EQ(JsonConvert::AnalysisJson(text + "\"last\":0}").AsObject()->Count(), 101u);
    for (const char* key : {"key number 3", "key number 15", "key number 99"})
        EXPECT_NE(Read(text + "\"" + key + "\":0}").find("已经添加键值：“" + std::string(key)), std::string::npos);
}

}    // namespace
}    // namespace client
