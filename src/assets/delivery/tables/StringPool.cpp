#include "assets/delivery/tables/StringPool.h"

#include "engine/base/ByteReader.h"
#include "engine/object/Describe.h"

namespace client {

void WebGLStringPoolSetting::Describe() {
    Description<WebGLStringPoolSetting>("SrpEngine.WebGL.WebGLStringPoolSetting")
        .Base<Object>()
        .Field("isIncludeGuidInBuild", &WebGLStringPoolSetting::isIncludeGuidInBuild)
        .Field("strings", &WebGLStringPoolSetting::strings);
}

void StringPool::Describe() {
    Description<StringPool>("StringPool")
        .StaticOnly()
        .Static("GetString", GetString)
        .Static("LuaStringToId", LuaStringToId)
        .Static("IdToLuaString", IdToLuaString)
        .Static("Initialize", Initialize);
}

void StringPool::Initialize() {
    luaStrCount = 0;
    luaStrings.assign(maxLuaStrCount, {});
}

bool StringPool::ReadDataInBuffer(std::string_view section) {
    ByteReader reader(section);
    const auto stringCount = reader.Read<std::int32_t>();
    if (!reader.HasRoomFor(stringCount, sizeof(std::int32_t))) return false;
    const std::string_view table = reader.ReadBytes(static_cast<std::int64_t>(reader.Remaining()));

    // Each text ends where the next one starts, so the offsets never go back.
    ByteReader offsets(table);
    for (std::int32_t i = 0, last = 0; i < stringCount; ++i) {
        const auto start = offsets.Read<std::int32_t>();
        if (start < last || static_cast<std::size_t>(start) > table.size()) return false;
        last = start;
    }

    Initialize();
    count = stringCount;
    WebGLSharedBuffers::Release(stringBuffer, WebGLSharedBuffers::DestroyType::Immediate);
    stringBuffer = WebGLSharedBuffers::Allocate(static_cast<std::int32_t>(table.size()), "StringPoolBuffer");
    table.copy(stringBuffer->bytes.data(), table.size());
    return true;
}

void StringPool::ReadDataInSo(const WebGLStringPoolSetting& setting) {
    const auto append = [](std::string& bytes, std::size_t number) {
        const auto value = static_cast<std::int32_t>(number);
        bytes.append(reinterpret_cast<const char*>(&value), sizeof(value));
    };
    std::string section, texts;
    append(section, setting.strings.size());
    for (const std::string& text : setting.strings) {
        append(section, setting.strings.size() * sizeof(std::int32_t) + texts.size());
        texts += text;
    }
    ReadDataInBuffer(section + texts);
}

std::string StringPool::GetString(std::int32_t index) {
    if (index < 0 || index >= count) return {};
    const std::string_view table = stringBuffer->Content();
    ByteReader offsets(table);
    offsets.Seek(std::int64_t{4} * index);
    const auto start = offsets.Read<std::int32_t>();
    const auto end = index == count - 1 ? static_cast<std::int32_t>(table.size()) : offsets.Read<std::int32_t>();
    return std::string(offsets.Part(start, end - start));
}

std::int32_t StringPool::LuaStringToId(const std::string& text) {
    if (text.empty()) return -1;
    if (luaStrings.empty()) Initialize();
    if (luaStrCount >= maxLuaStrCount) luaStrCount = 0;
    luaStrings[luaStrCount] = text;
    return luaStrCount++;
}

std::string StringPool::IdToLuaString(std::int32_t id) {
    return id >= 0 && static_cast<std::size_t>(id) < luaStrings.size() ? luaStrings[id] : std::string();
}

}    // namespace client
