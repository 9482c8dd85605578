#pragma once

#include "core/Client.h"

namespace engine {
class InputField;
}

namespace client {

/// The keyboard that the WeChat host shows for a text field. Only that host has one.
class WxInputFieldKeyboard {
public:
    static void Initialize() {}
    static void OnGameStop() {}
    static void ShowKeyboard(InputField* /*inputField*/) {}
    static void HideKeyboard(InputField* /*inputField*/) {}
};

}    // namespace client
