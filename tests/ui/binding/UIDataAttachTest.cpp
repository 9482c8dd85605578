#include "ui/binding/UIDataAttach.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/object/Json.h"
#include "engine/object/SceneObject.h"
#include "script/DescribeAll.h"
#include "support/Rounds.h"

namespace client {
namespace {

using namespace std::string_literals;

/// Reads a table with these bytes, as from a downloaded template.
Ref<SceneObject> MakeTable(const std::string& bytes, const Json& lists = Json::object()) {
    struct Blocks final : ReferenceResolver {
        explicit Blocks(const std::string& bytes) : bytes(bytes) {}
        Object* FindAsset(const std::string&, const TypeInfo&) override { return nullptr; }
        std::string_view FindBytes(const Json&) override { return bytes; }
        void FindInTree(const std::string&, const TypeInfo&, std::function<void(Object*)>) override {}
        const std::string& bytes;
    } blocks(bytes);
    DescribeAll();
    Ref<SceneObject> object = SceneObject::CreateTemplate("table");
    Json fields = lists;
    fields["stringBuffer"] = {{"block", 0}};
    ReadFields(object->AddComponent<UIDataAttach>(), TypeOf<UIDataAttach>(), fields, blocks);
    return object;
}

std::string TextsOf(const std::string& bytes) {
    const Ref<SceneObject> object = MakeTable(bytes);
    auto& table = *object->GetComponent<UIDataAttach>();
    std::string texts;
    for (int i = -1; i < 5; ++i) texts += table.GetString(i) + "|";
    return texts;
}

const std::string good = "\3\0\0\0\2\0ab\0\0\5\0c\0\xe5\xb2\x9b"s;

TEST(UIDataAttach, ReadsNoTextBeyondItsData) {
    const std::pair<std::string, std::string> cases[] = {
        {good, "|ab||c\0岛|||"s},
        {"", "||||||"},
        {"\3\0"s, "||||||"},
        {"\xff\xff\xff\x7f\2\0ab"s, "|ab|||||"},         // a count of two thousand million texts
        {"\xff\xff\xff\xff\2\0ab"s, "||||||"},           // a negative count
        {"\3\0\0\0\2\0ab\xff\xff\1\0c"s, "|ab|||||"},    // a length below 0
        {"\3\0\0\0\2\0ab\xff\x7f"
         "c\1\0d"s,
         "|ab|||||"},                            // a length beyond the end
        {"\1\0\0\0\2\0ab\1\0c"s, "|ab|||||"},    // more texts than the count says
    };
    for (const auto& [bytes, texts] : cases) EXPECT_EQ(TextsOf(bytes), texts) << testing::PrintToString(bytes);
}

TEST(UIDataAttach, ReturnsDefaultsOutsideItsTables) {
    const Ref<SceneObject> object =
        MakeTable(good, {{"colors", {"#ff0000", "#00ff0080"}}, {"fontDatas", {{{"fontSize", 30}, {"richText", false}}}}});
    UIData& table = *object->GetComponent<UIData>();
    EXPECT_EQ(table.GetColor(0), Color(1, 0, 0, 1));
    FontData written;
    written.fontSize = 30;
    EXPECT_EQ(table.GetFontData(0), written);
    for (const int index : {-1, 2, 70000}) {
        EXPECT_EQ(table.GetColor(index), white);
        EXPECT_EQ(table.GetFontData(index), FontData::Default());
        EXPECT_FALSE(table.GetMaterial(index));
    }
}

TEST(UIDataAttach, MutatedTablesAreReadWithinTheirBytes) {
    std::mt19937 random(1);
    for (int round = Rounds(3000); round > 0; --round) {
        std::string bytes = good;
        for (int i = 0; i < 5; ++i) bytes += "\4\0text"s;
        bytes[0] = 8;
        for (int changes = 1 + static_cast<int>(random() % 4); changes > 0; --changes)
            bytes[random() % bytes.size()] = static_cast<char>(random());
        bytes.resize(bytes.size() - random() % 8);
        const Ref<SceneObject> object = MakeTable(bytes);
        auto& table = *object->GetComponent<UIDataAttach>();
        std::size_t length = 0;
        for (int i = 0; i < 100; ++i) length += table.GetString(i).size();
        ASSERT_LE(length, bytes.size());
    }
}

}    // namespace
}    // namespace client
