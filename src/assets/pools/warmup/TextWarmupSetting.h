#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// The texts whose letters are worth drawing before the game needs them; "textwarmup.asset" in the bundle "misc/bundle".
class TextWarmupSetting final : public Object {
public:
    static void Describe();

    struct TextItem {
        std::string fontName;    // for the reader: all are drawn in the default font
        int fontSize = 0;
        std::string content;
        static void Describe();
    };
    std::vector<TextItem> textList;
    // For the tool that gathers them.
    bool isUseCollect = false;
    std::vector<std::string> fontNames, collectSets;
};

}    // namespace client
