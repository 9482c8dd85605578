#pragma once

#include "core/Client.h"
#include "engine/ui/UIData.h"

namespace client {

/// Texts, colours and font settings of a template in compact form. Elements of the template refer to them by index.
/// docs/content.md describes how the builder creates the table.
class UIDataAttach final : public UIData {
public:
    static void Describe();

    /// An index outside the table returns an empty text, white or the default font settings.
    std::string GetString(int index) override;
    Color GetColor(int index) override;
    FontData GetFontData(int index) override;

    /// Builds the index of the texts. The getters above call it themselves.
    void TryInitialize();

private:
    struct StringItem {
        std::string str;    // filled on first use
        int offset = 0;
        std::int16_t len = 0;
    };

    // An int32 with the number of texts, then for each an int16 with its length in bytes, and the text.
    Bytes stringBuffer;
    std::vector<Color> colors;
    std::vector<FontData> fontDatas;
    bool isInitialized = false;
    std::vector<StringItem> strings;
};

}    // namespace client
