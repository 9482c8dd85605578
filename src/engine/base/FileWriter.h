#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>

#include "engine/base/Files.h"

namespace engine {

/// Writes files on a thread of its own, one after the other. To read a file that may not be written yet, call `Find` before
/// reading the disk:
///     writer.Write(path, std::make_shared<const std::string>(text));
///     if (const auto bytes = writer.Find(path)) Show(*bytes);    // otherwise read the file from the disk
///     writer.Delete(path);
/// If a file is written several times, the last version stays. The destructor waits until all files are written. Use it from one
/// thread.
class FileWriter {
public:
    using Bytes = std::shared_ptr<const std::string>;
    /// Called on the writer's thread for each file that could not be written, with its `errno`. Returns true if it has made room
    /// and the file should be written again.
    using OnFailure = std::function<bool(const Path& path, int error)>;

    explicit FileWriter(OnFailure onFailure);
    FileWriter(const FileWriter&) = delete;
    ~FileWriter();

    /// Returns at once, unless too much data is waiting for the disk.
    void Write(const Path& path, Bytes bytes);
    /// The content that is still to be written; null if there is none.
    Bytes Find(const Path& path);
    /// Removes the file, whether it is written yet or not. Returns false if it could not be removed.
    bool Delete(const Path& path);
    /// Waits until all files are written.
    void Flush();

private:
    void Run();

    OnFailure onFailure;

    std::mutex mutex;    // guards the members below
    std::condition_variable changed;
    std::deque<std::string> order;                   // paths; skipped if they are no longer in `files`
    std::unordered_map<std::string, Bytes> files;    // the newest version of each, until it is written
    std::string current;                             // being written; empty if the thread is idle
    std::size_t waitingSize = 0;                     // total size of `files`
    bool isStopping = false;

    std::thread thread;
};

}    // namespace engine
