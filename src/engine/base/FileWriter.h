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

/// Writes files beside the frame, one after the other. A file counts as written from `Write` on, so ask here before the disk:
///     writer.Write(path, std::make_shared<const std::string>(text));
///     if (const auto bytes = writer.Find(path)) Show(*bytes);    // else the disk has it, if anybody
///     writer.Delete(path);
/// The last of several versions is the one that stays. The end of the writer waits until all is written. For one thread.
class FileWriter {
public:
    using Bytes = std::shared_ptr<const std::string>;
    /// Told of every file that could not be written, with the `errno`; runs on the writer's thread.
    using OnFailure = std::function<void(const Path& path, int error)>;

    explicit FileWriter(OnFailure onFailure);
    FileWriter(const FileWriter&) = delete;
    ~FileWriter();

    /// Returns at once, unless the disk is far behind.
    void Write(const Path& path, Bytes bytes);
    /// What the file will hold; null when nothing of it waits.
    Bytes Find(const Path& path);
    /// Removes the file, written or not. False when it still lies on the disk.
    bool Delete(const Path& path);
    /// Waits until all is written.
    void Flush();

private:
    void Run();

    OnFailure onFailure;

    std::mutex mutex;    // guards what follows
    std::condition_variable changed;
    std::deque<std::string> order;                   // paths; those no longer in `files` are passed over
    std::unordered_map<std::string, Bytes> files;    // the newest version of each, until it is written
    std::string current;                             // being written; empty while there is nothing to do
    std::size_t waitingSize = 0;                     // of `files`
    bool isStopping = false;

    std::thread thread;
};

}    // namespace engine
