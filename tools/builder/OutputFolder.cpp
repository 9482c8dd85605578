#include "OutputFolder.h"

#include "Source.h"
#include "engine/base/Text.h"

namespace builder {
namespace {

constexpr const char* listName = ".files";    // lists the files of the last build

}    // namespace

void OutputFolder::Write(const std::string& name, std::string_view content) {
    const std::optional<Path> path = engine::PathInside(folder, name);
    if (!path) throw ContentError(name + " would be outside of the output folder");
    written.insert(name);
    std::error_code error;
    if (std::filesystem::file_size(*path, error) == content.size() && engine::ReadFile(*path) == content) return;
    if (!engine::WriteFile(*path, content)) throw std::runtime_error(path->generic_string() + ": can't be written");
}

void OutputFolder::Finish() {
    const engine::Path list = folder / listName;
    for (const std::string& name : engine::Split(engine::ReadFile(list).value_or(""), '\n'))
        if (const auto path = engine::PathInside(folder, name); path && !written.contains(name)) std::filesystem::remove(*path);
    std::string names;
    for (const std::string& name : written) names += name + "\n";
    Write(listName, names);
}

}    // namespace builder
