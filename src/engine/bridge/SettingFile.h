#pragma once

#include "engine/base/Files.h"
#include "engine/object/Json.h"

namespace engine {

/// The setting file that the program was started with: the client's own settings, and "engine" and "bridge" for the lower layers.
class SettingFile {
public:
    /// Throws a `ContentError` with one clear line when it can't be read.
    static void Load(const Path& file);
    static void Set(Json content);

    static bool IsLoaded();
    /// The part "engine" or "bridge"; for an empty name, all other settings. An empty object when the part is missing.
    static Json GetPart(const std::string& name);
    /// Reads the fields of a described record or object out of a part. Throws a `ContentError` that names file and field.
    template <class T>
    static void ReadPart(const std::string& name, T& record) {
        ReadPart(name, &record, TypeOf<T>());
    }

private:
    static void ReadPart(const std::string& name, void* record, const TypeInfo& type);
};

}    // namespace engine
