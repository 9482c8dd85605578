#pragma once

#include <string>

#include "core/Client.h"
#include "engine/ui/graphics/Text.h"

namespace client {

/// For answers that may come when the window is gone: then it does nothing.
inline void ShowText(const Ref<Text>& text, const std::string& value) {
    if (text) text->SetText(value);
}

}    // namespace client
