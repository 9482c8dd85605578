#pragma once

#include "core/util/Listening.h"
#include "engine/ui/controls/InputField.h"

namespace client {

/// Limits the visible length of the text in the field on its object. An ASCII character counts 0.65, an emoji 2, most others 1.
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
