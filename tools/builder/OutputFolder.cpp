#include "OutputFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "Source.h"
#include "engine/base/Text.h"

namespace builder {
namespace {

constexpr const char* listName = ".files";    // lists the files that builds have written
constexpr const char* newName = ".new";       // a file that is not complete yet

}    // namespace

OutputFolder::OutputFolder(engine::Path where) : folder(std::move(where)) {
    std::error_code ignored;    // the first file that can't be written tells the reason
    std::filesystem::create_directories(folder, ignored);
    lock = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    ::flock(lock, LOCK_EX);
    list.open(folder / listName, std::ios::app);
}

OutputFolder::~OutputFolder() { ::close(lock); }

void OutputFolder::Write(const std::string& name, std::string_view content) {
    const std::optional<Path> path = engine::PathInside(folder, name);
    if (!path) throw ContentError(name + " would be outside of the output folder");
    written.insert(name);
    std::error_code error;
    if (std::filesystem::file_size(*path, error) == content.size() && engine::ReadFile(*path) == content) return;
    list << name << std::endl;
    Replace(*path, content);
}

void OutputFolder::Replace(const Path& path, std::string_view content) {
    std::error_code ignored;
    std::filesystem::create_directories(path.parent_path(), ignored);
    // Renamed when it is complete, because a server may be reading the old file. `engine::WriteFile` does the same, but with a new
    // name each time, so that each killed build would leave a file behind.
    const Path fresh = folder / newName;
    std::ofstream file(fresh, std::ios::binary);
    file.write(content.data(), static_cast<std::streamsize>(content.size()));
    file.close();
    if (file && ::rename(fresh.c_str(), path.c_str()) == 0) return;
    const int reason = errno;
    std::filesystem::remove(fresh, ignored);
    throw std::runtime_error(path.generic_string() + ": can't be written: " + std::strerror(reason));
}

void OutputFolder::Finish() {
    const std::string before = engine::ReadFile(folder / listName).value_or("");
    for (const std::string& name : engine::Split(before, '\n'))
        if (const auto path = engine::PathInside(folder, name); path && !written.contains(name)) std::filesystem::remove(*path);
    std::string names;
    for (const std::string& name : written) names += name + "\n";
    if (names != before) Replace(folder / listName, names);
}

}    // namespace builder
