#pragma once

#include <curl/curl.h>

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/web/Web.h"

namespace engine {

/// The web thread, which sends the requests of `Web`. It calls `onDone` itself, with the id of the request and its answer.
class WebThread {
public:
    using OnDone = std::function<void(int id, WebAnswer answer)>;

    explicit WebThread(OnDone onDone);
    WebThread(const WebThread&) = delete;
    ~WebThread();

    void Add(int id, WebRequest request);
    void Cancel(int id);

private:
    struct Transfer;

    void Run();
    bool TakeQueued();
    void Begin(int id, WebRequest request);
    void AvoidDeadConnections(CURL* handle, const WebRequest& request) const;
    void Finish(CURL* handle, CURLcode code);

    OnDone onDone;
    CURLM* multi;
    CURLSH* newAddresses;    // of requests that forget the known ones
    std::unordered_map<int, std::unique_ptr<Transfer>> transfers;
    std::vector<std::unique_ptr<Transfer>> idle;    // for the next requests
    std::chrono::steady_clock::time_point lastTimeOut;

    std::mutex mutex;    // guards the members below
    std::vector<std::pair<int, WebRequest>> added;
    std::vector<int> cancelled;
    bool isStopping = false;

    std::thread thread;
};

}    // namespace engine
