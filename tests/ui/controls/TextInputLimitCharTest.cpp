#include "engine/ui/controls/InputField.h"
#include "ui/TemplateFixture.h"

namespace client {
namespace {

class TextInputLimitCharTest : public TemplateFixture {};

TEST_F(TextInputLimitCharTest, WideCharactersCountMoreThanLatinOnes) {
    auto& field =
        *Show(
             R"({"rect": [0, 0, 100, 40], "components": [{"type": "Image"}, {"type": "InputField"}, {"type": "TextInputLimitChar"}]})")
             .GetComponent<InputField>();
    const std::pair<const char*, const char*> cases[] = {
        {"abcdefghij", "abcdefghi"},
        {"一二三四五六七", "一二三四五六"},
        {"一二三四五ab", "一二三四五a"},
        {"一二三四五😀", "一二三四五"},    // an emoji counts as two characters, and is not cut in half
        {"一二三四😀", "一二三四😀"},
        {"", ""},
    };
    for (const auto& [typed, kept] : cases) {
        field.SetText("");
        Click({50, 20});
        Input::TypeText(typed);
        RunFrame();
        Click({300, 200});    // outside of the field
        EXPECT_EQ(field.GetText(), kept);
    }
}

}    // namespace
}    // namespace client
