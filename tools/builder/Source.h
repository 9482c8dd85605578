#pragma once

#include <vector>

#include "engine/base/Files.h"
#include "engine/object/Json.h"

namespace builder {

using engine::ContentError;
using engine::Json;
using engine::Path;

/// A source that can't be built, in one line: file, field, what was expected.
class SourceError : public std::runtime_error {
public:
    SourceError(const Path& file, std::string_view text);
};

/// Calls the function. Content errors, and values too large for a file format, become a `SourceError` for this file.
template <class F>
auto InSource(const Path& file, F function) {
    try {
        return function();
    } catch (const ContentError& error) {
        throw SourceError(file, error.what());
    } catch (const std::logic_error& error) {
        throw SourceError(file, error.what());
    }
}

std::string ReadSource(const Path& file);
/// The file may have comments.
Json ReadJsonSource(const Path& file);
/// Further fields of a file that is not JSON: "roof.png.json" has those of "roof.png". Empty if there is no such file.
Json ReadFieldsBeside(const Path& file);
/// A described record from a JSON file.
template <class T>
T ReadRecord(const Path& file) {
    T record;
    InSource(file, [&] { engine::ReadFields(&record, engine::TypeOf<T>(), ReadJsonSource(file), engine::NoReferences()); });
    return record;
}

/// The end of the file's name, such as ".png". In lower case, because some tools write capitals.
std::string EndingOf(const Path& file);

/// Files and folders below `folder`, sorted, without hidden ones. Empty if there is no such folder.
std::vector<Path> ListFolder(const Path& folder);

}    // namespace builder
