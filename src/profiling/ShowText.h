#pragma once

#include <string>

#include "core/Client.h"
#include "engine/ui/graphics/Text.h"

namespace client {

/// For answers that may arrive after the window is closed: does nothing if the text no longer exists.
inline void ShowText(const Ref<Text>& text, const std::string& value) {
    if (text) text->SetText(value);
}

}    // namespace client
