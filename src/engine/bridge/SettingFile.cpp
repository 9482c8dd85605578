#include "engine/bridge/SettingFile.h"
#include "engine/object/Json.h"

namespace engine {
namespace {

constexpr const char* ownParts[] = {"engine", "bridge"};

Json settings;
std::string settingFile;    // its name, for errors

/// Adds the file's name. Errors begin with the field's path, whose leading "." is removed.
[[noreturn]] void FailInFile(std::string_view error) {
    throw ContentError(settingFile + ": " + std::string(error.substr(error.find_first_not_of(".: "))));
}

}    // namespace

void SettingFile::Load(const Path& file) {
    const auto text = ReadFile(file);
    if (!text) throw ContentError("Cannot read the setting file " + file.string());
    settingFile = file.string();
    try {
        Set(ParseJson(*text, true));
    } catch (const std::exception& exception) {
        FailInFile(exception.what());
    }
}

void SettingFile::Set(Json content) {
    if (!content.is_object()) FailExpected("object", content);
    for (const char* part : ownParts) {
        if (!content.contains(part) || content[part].is_object()) continue;
        try {
            FailExpected("object", content[part]);
        } catch (const ContentError& error) {
            throw error.Inside(part);
        }
    }
    settings = std::move(content);
}

bool SettingFile::IsLoaded() { return settings.is_object(); }

Json SettingFile::GetPart(const std::string& name) {
    if (!IsLoaded()) return Json::object();
    if (!name.empty()) return settings.value(name, Json::object());
    Json rest = settings;
    for (const char* part : ownParts) rest.erase(part);
    return rest;
}

void SettingFile::ReadPart(const std::string& name, void* record, const TypeInfo& type) {
    try {
        ReadFields(record, type, GetPart(name), NoReferences());
    } catch (const ContentError& error) {
        FailInFile(error.Inside(name).what());
    }
}

}    // namespace engine
