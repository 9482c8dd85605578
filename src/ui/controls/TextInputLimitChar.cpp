#include "ui/controls/TextInputLimitChar.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void TextInputLimitChar::Describe() {
    Description<TextInputLimitChar>("TextInputLimitChar")
        .Base<Component>()
        .Stored("maxCharacters", &TextInputLimitChar::maxCharacters);
}

void TextInputLimitChar::OnCreated() {
    textInput = owner.GetComponent<InputField>();
    if (!textInput) return;
    textInput->characterLimit = 2 * std::clamp(maxCharacters, 0, 10000);
    listening.Begin(*textInput, textInput->onEndEdit, [this](const std::string&) { OnEditEnd(); });
}

void TextInputLimitChar::TrimContent() {
    if (!textInput) return;
    const std::u16string text = ToUtf16(textInput->GetText());
    float length = 0;
    std::size_t kept = 0;
    while (kept < text.size()) {
        // Emojis and rare characters take two UTF-16 units, which must stay together.
        const bool isPair = (text[kept] & 0xfc00) == 0xd800 && kept + 1 < text.size();
        length += text[kept] < 0x80 ? 0.65f : isPair ? 2 : 1;
        if (length > static_cast<float>(maxCharacters)) break;
        kept += isPair ? 2 : 1;
    }
    if (kept < text.size()) textInput->SetText(FromUtf16(text.substr(0, kept)));
}

}    // namespace client
