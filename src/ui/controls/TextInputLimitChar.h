#pragma once

#include "engine/ui/controls/InputField.h"
#include "ui/Listening.h"

namespace client {

/// Limits how long the text in the field on its object looks. A Latin letter counts 0.65, any other 1.
class TextInputLimitChar final : public Component {
public:
    static void Describe();

    void OnValueChange(const std::string& /*text*/) { TrimContent(); }
    void OnEditEnd() { TrimContent(); }
    void TrimContent();

    void OnCreated() override;

private:
    std::int32_t maxCharacters = 6;
    Ref<InputField> textInput;
    Listening listening;
};

}    // namespace client
