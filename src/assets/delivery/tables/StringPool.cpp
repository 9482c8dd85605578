#include "assets/delivery/tables/StringPool.h"

#include "engine/base/ByteReader.h"
#include "engine/object/Describe.h"

namespace client {

/// State that ends with the game.
struct StringPool::Run {
    std::vector<std::string> luaStrings;
    std::int32_t luaStrCount = 0;    // next index in the ring buffer
};

/// State that outlives a restart.
struct StringPool::Lasting {
    std::int32_t stringCount = 0;
    SharedBufferRef stringBuffer;    // `stringCount` offsets from its start, then the texts
};

StringPool::Run StringPool::run;
StringPool::Lasting StringPool::lasting;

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

void StringPool::Initialize() { run = {.luaStrings = std::vector<std::string>(maxLuaStrCount)}; }

bool StringPool::ReadDataInBuffer(std::string_view section) {
    ByteReader reader(section);
    const auto newCount = reader.Read<std::int32_t>();
    if (!reader.HasRoomFor(newCount, sizeof(std::int32_t))) return false;
    const std::string_view table = reader.ReadBytes(static_cast<std::int64_t>(reader.Remaining()));

    // Each text ends where the next one starts, so the offsets never go back.
    ByteReader offsets(table);
    for (std::int32_t i = 0, last = 0; i < newCount; ++i) {
        const auto start = offsets.Read<std::int32_t>();
        if (start < last || static_cast<std::size_t>(start) > table.size()) return false;
        last = start;
    }

    Initialize();
    lasting.stringCount = newCount;
    WebGLSharedBuffers::Release(lasting.stringBuffer, WebGLSharedBuffers::DestroyType::Immediate);
    lasting.stringBuffer = WebGLSharedBuffers::Allocate(static_cast<std::int32_t>(table.size()), "StringPoolBuffer");
    table.copy(lasting.stringBuffer->bytes.data(), table.size());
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
    if (index < 0 || index >= lasting.stringCount) return {};
    const std::string_view table = lasting.stringBuffer->Content();
    ByteReader offsets(table);
    offsets.Seek(std::int64_t{4} * index);
    const auto start = offsets.Read<std::int32_t>();
    const auto end = index == lasting.stringCount - 1 ? static_cast<std::int32_t>(table.size()) : offsets.Read<std::int32_t>();
    return std::string(offsets.Part(start, end - start));
}

std::int32_t StringPool::LuaStringToId(const std::string& text) {
    if (text.empty()) return -1;
    if (run.luaStrings.empty()) Initialize();
    if (run.luaStrCount >= maxLuaStrCount) run.luaStrCount = 0;
    run.luaStrings[run.luaStrCount] = text;
    return run.luaStrCount++;
}

std::string StringPool::IdToLuaString(std::int32_t id) {
    return id >= 0 && static_cast<std::size_t>(id) < run.luaStrings.size() ? run.luaStrings[id] : std::string();
}

}    // namespace client
