#include "engine/base/FileWriter.h"

#include <cerrno>

namespace engine {
namespace {

constexpr std::size_t mostWaiting = 32 << 20;    // bytes; above this, `Write` waits for the disk

}    // namespace

FileWriter::FileWriter(OnFailure onFailure) : onFailure(std::move(onFailure)), thread([this] { Run(); }) {}

FileWriter::~FileWriter() {
    {
        std::lock_guard lock(mutex);
        isStopping = true;
    }
    changed.notify_all();
    thread.join();
}

void FileWriter::Write(const Path& path, Bytes bytes) {
    {
        std::unique_lock lock(mutex);
        changed.wait(lock, [&] { return waitingSize < mostWaiting; });
        Bytes& newest = files[path.native()];
        waitingSize += bytes->size() - (newest ? newest->size() : 0);
        newest = std::move(bytes);
        order.push_back(path.native());
    }
    changed.notify_all();
}

FileWriter::Bytes FileWriter::Find(const Path& path) {
    std::lock_guard lock(mutex);
    const auto found = files.find(path.native());
    return found == files.end() ? nullptr : found->second;
}

bool FileWriter::Delete(const Path& path) {
    std::unique_lock lock(mutex);
    if (const auto dropped = files.extract(path.native())) waitingSize -= dropped.mapped()->size();
    changed.wait(lock, [&] { return current != path.native(); });
    lock.unlock();
    std::error_code error;
    std::filesystem::remove(path, error);
    return !error;
}

void FileWriter::Flush() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] { return order.empty() && current.empty(); });
}

void FileWriter::Run() {
    std::unique_lock lock(mutex);
    for (;;) {
        changed.wait(lock, [&] { return isStopping || !order.empty(); });
        if (order.empty()) return;
        current = std::move(order.front());
        order.pop_front();
        const auto next = files.find(current);
        Bytes bytes = next == files.end() ? nullptr : next->second;
        if (bytes) {
            lock.unlock();
            while (!WriteFile(current, *bytes) && onFailure(current, errno)) continue;
            lock.lock();
            // Meanwhile the file may have been deleted, or replaced by a newer version that is still to be written.
            if (const auto written = files.find(current); written != files.end() && written->second == bytes) {
                waitingSize -= bytes->size();
                files.erase(written);
            }
        }
        current.clear();
        lock.unlock();
        changed.notify_all();
        bytes.reset();
        lock.lock();
    }
}

}    // namespace engine
