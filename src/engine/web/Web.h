#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Routine.h"

namespace engine {

/// The state of a request.
enum class WebResult { Running, Success, NetworkFailure, ServerFailure, BadContent };

/// One part of a multipart form.
struct WebPart {
    std::string name;
    std::string content;
    std::string fileName;    // makes the server treat the part as a file; may be empty
    std::string type;        // such as "text/plain"; may be empty
};

/// A GET request or, with a text or parts, a POST request.
struct WebRequest {
    std::string url;                      // http or https; only characters that are not allowed in a URL are escaped
    int timeout = 0;                      // seconds for the whole transfer; 0: no limit
    int connectTimeout = 0;               // seconds until there is a connection; 0: no limit
    int stallTimeout = 0;                 // seconds with next to no data on a connection; 0: no limit
    bool isFresh = false;                 // uses a new connection, and looks up the address unless that was done in the last 3 s
    bool forgetsAddress = false;          // looks up an address of its own
    std::optional<std::string> text{};    // sent as form data: "a b&c" arrives as "a+b%26c"
    std::vector<WebPart> parts{};         // sent as a multipart form
    /// Allows "file://" and "jar:file://" followed by an absolute path. Only for callers that build the URL themselves.
    bool mayReadFiles = false;
    /// The largest body that is accepted. A larger one ends the request with `BadContent`.
    std::size_t maxBytes = 32 * 1024 * 1024;
    /// Called on the web thread with the whole body so far, each time more of it arrives. True ends the request with
    /// `BadContent`.
    std::function<bool(std::string_view body)> isTooLong{};
};

struct WebAnswer {
    WebResult result = WebResult::Running;
    int status = 0;       // HTTP status; 0 when no server answered
    std::string url;      // the final URL, after all redirects
    std::string body;     // what has arrived, even if the transfer failed or the status is an error
    std::string error;    // a message; empty on success

    explicit operator bool() const { return result == WebResult::Success; }
};

/// Sends requests to web servers, many at a time, without blocking the frame.
///     Web::Send({.url = "https://example.com/news", .timeout = 15}, [](WebAnswer answer) {
///         if (answer) Show(answer.body);
///     });
/// The callback is called exactly once, on the main thread and never inside `Send`, unless the request is cancelled. A status of
/// 400 and above is a failure. Certificates are always checked. Main thread only. See `WebCall` for routines.
class Web {
public:
    using Id = int;
    static Id Send(WebRequest request, std::function<void(WebAnswer)> onDone);
    /// Ends a request without calling its callback. Harmless when the request has already ended.
    static void Cancel(Id id);
    /// The number of requests whose callback has not been called yet.
    static int CountOpen();
    /// Whether an answer has arrived and waits for the next `MainThread::RunPosted`.
    static bool HasAnswerWaiting();
    /// Cancels all requests and ends the web thread; the next request starts it again.
    static void Stop();
};

/// A request that a routine can wait for. The constructor sends it and the destructor cancels it, so a routine that is stopped
/// leaves no request behind.
///     WebCall news({.url = url, .timeout = 60});
///     const WebAnswer answer = co_await news;
class WebCall {
public:
    explicit WebCall(WebRequest request);
    WebCall(const WebCall&) = delete;
    ~WebCall() { Web::Cancel(id); }

    bool IsDone() const { return answer.result != WebResult::Running; }

    struct Awaiter {
        WebCall& call;
        bool await_ready() const { return call.IsDone(); }
        void await_suspend(Routine::Handle routine) const;
        WebAnswer await_resume() const { return std::move(call.answer); }
    };
    Awaiter operator co_await() & { return {*this}; }
    /// Deleted, so that each call is a named variable: our compiler destroys a request twice if it is created inside the
    /// `co_await` expression.
    void operator co_await() && = delete;

private:
    WebAnswer answer;
    Web::Id id;
};

}    // namespace engine
