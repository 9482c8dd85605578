#include "ui/binding/UIDataAttach.h"

#include <algorithm>

#include "engine/base/ByteReader.h"
#include "engine/object/Describe.h"

namespace client {

void UIDataAttach::Describe() {
    Description<UIDataAttach>("UIDataAttach")
        .Base<UIData>()
        .Stored("stringBuffer", &UIDataAttach::stringBuffer)
        .Stored("colors", &UIDataAttach::colors)
        .Stored("fontDatas", &UIDataAttach::fontDatas);
}

void UIDataAttach::TryInitialize() {
    if (std::exchange(isInitialized, true)) return;
    ByteReader reader(stringBuffer.content);
    // The table is downloaded, so its count may be too high. Missing texts read as empty.
    const auto count = std::max(reader.Read<std::int32_t>(), 0);
    strings.resize(std::min<std::size_t>(count, reader.Remaining() / sizeof(StringItem::len)));
    for (StringItem& item : strings) {
        const auto length = reader.Read<std::int16_t>();
        const std::size_t offset = reader.Position();
        reader.ReadBytes(length);
        if (!reader.IsGood()) return;
        item.offset = static_cast<int>(offset);
        item.len = length;
    }
}

std::string UIDataAttach::GetString(int index) {
    TryInitialize();
    if (index < 0 || static_cast<std::size_t>(index) >= strings.size()) return {};
    StringItem& item = strings[static_cast<std::size_t>(index)];
    if (item.str.empty()) item.str = stringBuffer.content.substr(static_cast<std::size_t>(item.offset), item.len);
    return item.str;
}

Color UIDataAttach::GetColor(int index) {
    TryInitialize();
    return index >= 0 && static_cast<std::size_t>(index) < colors.size() ? colors[static_cast<std::size_t>(index)] : white;
}

FontData UIDataAttach::GetFontData(int index) {
    TryInitialize();
    return index >= 0 && static_cast<std::size_t>(index) < fontDatas.size() ? fontDatas[static_cast<std::size_t>(index)]
                                                                            : FontData::Default();
}

}    // namespace client
