#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/object/Object.h"

namespace client {

/// Lists the texts whose glyphs are rendered before the game needs them; "textwarmup.asset" in the bundle "misc/bundle".
class TextWarmupSetting final : public Object {
public:
    static void Describe();

    struct TextItem {
        std::string fontName;    // only for information; all texts use the default font
        int fontSize = 0;
        std::string content;
        static void Describe();
    };
    std::vector<TextItem> textList;
    // Only for the tool that collects the texts. The client ignores these fields.
    bool isUseCollect = false;
    std::vector<std::string> fontNames, collectSets;
};

}    // namespace client
