#include "screens/NameTables.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/object/Json.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

using testing::HasSubstr;

Json Fill(const char* text) {
    DescribeAll();
    builder::Asset asset{.name = "view.template", .record = Json::parse(text)};
    builder::WriteNameTables(asset);
    return asset.record;
}

TEST(NameTables, ObjectsAreListedInTheNearestTableAboveThem) {
    const Json filled = Fill(R"({"components": [{"type": "UINameTable", "binds": [{"Name": "by hand", "Widget": "Panel"}]}],
        "children": [
            {"name": "Panel", "children": [{"name": "Buy", "bind": "buy"}]},
            {"name": "Row", "bind": "row", "components": [{"type": "Image"}, {"type": "Zolten.UINameTable"}],
             "children": [{"name": "Icon", "bind": "icon"}]}]})");
    EXPECT_EQ(filled, Json::parse(R"({"components": [{"type": "UINameTable", "binds": [
            {"Name": "by hand", "Widget": "Panel"}, {"Name": "buy", "Widget": "Panel/Buy"}, {"Name": "row", "Widget": "Row"}]}],
        "children": [
            {"name": "Panel", "children": [{"name": "Buy"}]},
            {"name": "Row", "components": [{"type": "Image"}, {"type": "Zolten.UINameTable", "binds": [{"Name": "icon", "Widget": "Row/Icon"}]}],
             "children": [{"name": "Icon"}]}]})"));
}

TEST(NameTables, AnAmbiguousNameIsAnErrorWhereTheAuthorWroteIt) {
    const std::string table = R"("components": [{"type": "UINameTable"}])";
    const std::pair<std::string, const char*> cases[] = {
        {R"({"bind": "root"})", ".bind: no object above has a UINameTable"},
        {"{" + table + R"(, "children": [{"name": "A", "bind": 5}]})", ".children[0].bind: text expected"},
        {"{" + table + R"(, "children": [{"bind": "a"}]})", ".children[0].bind: the object and all objects above it need names"},
        {"{" + table + R"(, "children": [{"name": "A"}, {"name": "A", "children": [{"name": "B", "bind": "b"}]}]})",
         ".children[1].children[0].bind: the object and all objects above it need names"},
        {"{" + table + R"(, "children": [{"name": "A", "bind": "a"}, {"name": "B", "bind": "a"}]})",
         ": two of its objects are bound as \"a\""},
    };
    for (const auto& [text, message] : cases) {
        try {
            Fill(text.c_str());
            ADD_FAILURE() << "no error for " << text;
        } catch (const ContentError& error) {
            EXPECT_THAT(error.what(), HasSubstr(message));
        }
    }
}

}    // namespace
}    // namespace client
