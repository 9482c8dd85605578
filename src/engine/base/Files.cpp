#include "engine/base/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>

namespace engine {
namespace {

struct File {
    int handle;
    ~File() {
        if (handle >= 0) ::close(handle);
    }
};

}    // namespace

std::optional<std::string> ReadFile(const Path& path) {
    const File file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    struct stat facts;
    if (file.handle < 0 || ::fstat(file.handle, &facts) != 0 || !S_ISREG(facts.st_mode)) return std::nullopt;
    std::string content(static_cast<std::size_t>(facts.st_size), '\0');
    std::size_t done = 0;
    while (done < content.size()) {
        const ssize_t count = ::read(file.handle, content.data() + done, content.size() - done);
        if (count < 0) return std::nullopt;
        if (count == 0) break;
        done += static_cast<std::size_t>(count);
    }
    content.resize(done);
    return content;
}

bool WriteFile(const Path& path, std::string_view content) {
    static std::atomic<unsigned> counter;
    std::error_code error;
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), error);
    if (error) {
        errno = error.value();
        return false;
    }
    const Path temporary = path.string() + "." + std::to_string(::getpid()) + "." + std::to_string(counter++) + ".tmp";
    bool isWritten = false;
    {
        const File file{::open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644)};
        if (file.handle < 0) return false;
        std::size_t done = 0;
        while (done < content.size()) {
            const ssize_t count = ::write(file.handle, content.data() + done, content.size() - done);
            if (count <= 0) break;
            done += static_cast<std::size_t>(count);
        }
        isWritten = done == content.size();
    }
    if (isWritten) isWritten = ::rename(temporary.c_str(), path.c_str()) == 0;
    if (!isWritten) ::unlink(temporary.c_str());
    return isWritten;
}

std::optional<Path> PathInside(const Path& folder, std::string_view name) {
    if (name.empty() || name.find('\0') != std::string_view::npos) return std::nullopt;
    const Path relative = Path(name).lexically_normal();
    if (relative.is_absolute() || relative.empty() || *relative.begin() == "..") return std::nullopt;
    return folder / relative;
}

}    // namespace engine
