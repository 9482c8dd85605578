#include "core/host/WebGLPlayerPrefs.h"

#include "core/host/WebGLChannelAgent.h"
#include "engine/base/Text.h"
#include "engine/bridge/StoredSettings.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

constexpr int numberSize = 4;

void CountCall(std::size_t size) {
    // Adds as unsigned, so that both counters wrap on overflow.
    WebGLPlayerPrefs::totalTimes = static_cast<std::int32_t>(static_cast<std::uint32_t>(WebGLPlayerPrefs::totalTimes) + 1);
    WebGLPlayerPrefs::totalSize = static_cast<std::int32_t>(static_cast<std::uint32_t>(WebGLPlayerPrefs::totalSize) + size);
}

bool HasStore() { return !WebGLChannelAgent::IsWeixin() && !WebGLChannelAgent::IsWeb(); }

}    // namespace

void WebGLPlayerPrefs::Describe() {
    Description<WebGLPlayerPrefs>("WebGLPlayerPrefs")
        .Static("SetInt", &SetInt)
        .Static("GetInt", &GetInt, 0)
        .Static("SetFloat", &SetFloat)
        .Static("GetFloat", &GetFloat, 0.0f)
        .Static("SetString", &SetString)
        .Static("GetString", &GetString, std::string())
        .Static("HasKey", &HasKey)
        .Static("DeleteKey", &DeleteKey)
        .Static("Save", &Save);
}

void WebGLPlayerPrefs::SetInt(std::string_view key, int value) {
    CountCall(numberSize);
    if (HasStore()) StoredSettings::SetInt(key, value);
}

int WebGLPlayerPrefs::GetInt(std::string_view key, int defaultValue) {
    CountCall(numberSize);
    if (WebGLChannelAgent::IsWeixin()) return 0;
    return WebGLChannelAgent::IsWeb() ? defaultValue : StoredSettings::GetInt(key, defaultValue);
}

void WebGLPlayerPrefs::SetFloat(std::string_view key, float value) {
    CountCall(numberSize);
    if (HasStore()) StoredSettings::SetFloat(key, value);
}

float WebGLPlayerPrefs::GetFloat(std::string_view key, float defaultValue) {
    CountCall(numberSize);
    if (WebGLChannelAgent::IsWeixin()) return 0;
    return WebGLChannelAgent::IsWeb() ? defaultValue : StoredSettings::GetFloat(key, defaultValue);
}

void WebGLPlayerPrefs::SetString(std::string_view key, std::string_view value) {
    CountCall(Utf16Length(value));
    if (HasStore()) StoredSettings::SetString(key, value);
}

std::string WebGLPlayerPrefs::GetString(std::string_view key, std::string_view defaultValue) {
    std::string value;
    if (!WebGLChannelAgent::IsWeixin())
        value = WebGLChannelAgent::IsWeb() ? std::string(defaultValue) : StoredSettings::GetString(key, defaultValue);
    CountCall(Utf16Length(value));
    return value;
}

bool WebGLPlayerPrefs::HasKey(std::string_view key) {
    CountCall(0);
    return !WebGLChannelAgent::IsWeb() && StoredSettings::Has(key);
}

void WebGLPlayerPrefs::DeleteKey(std::string_view key) {
    CountCall(0);
    if (HasStore()) StoredSettings::Delete(key);
}

void WebGLPlayerPrefs::Save() {
    if (!WebGLChannelAgent::IsWeixin()) StoredSettings::Save();
}

}    // namespace client
