#include "engine/web/WebThread.h"

#include <algorithm>
#include <cstring>

#include "engine/base/Files.h"

namespace engine {
namespace {

bool IsUnreserved(unsigned char c) { return std::isalnum(c) || std::strchr("-._~", c); }

void AppendEscaped(std::string& out, unsigned char c) {
    constexpr char digits[] = "0123456789ABCDEF";
    out += {'%', digits[c >> 4], digits[c & 15]};
}

std::string EscapeForm(std::string_view text) {
    std::string out;
    out.reserve(text.size() + text.size() / 4);
    for (const unsigned char c : text) {
        if (c == ' ')
            out += '+';
        else if (c != 0 && IsUnreserved(c))
            out += static_cast<char>(c);
        else
            AppendEscaped(out, c);
    }
    return out;
}

// Keeps all characters that are allowed in a URL, including escapes and separators: the caller has already escaped what needs it.
std::string EscapeUrl(std::string_view url) {
    std::string out;
    for (const unsigned char c : url) {
        if (c <= ' ' || c >= 0x7F || std::strchr("\"<>\\^`{|}", c))
            AppendEscaped(out, c);
        else
            out += static_cast<char>(c);
    }
    return out;
}

/// Requests to this machine don't use the proxy that the environment may name.
bool IsOnThisMachine(std::string_view url) { return url.starts_with("http://127.0.0.1") || url.starts_with("http://localhost"); }

/// The path after "file://" or "jar:file://", without decoding escapes.
std::optional<std::string_view> LocalPathOf(std::string_view url) {
    if (url.starts_with("jar:")) url.remove_prefix(4);
    if (!url.starts_with("file://")) return std::nullopt;
    return url.substr(7);
}

WebAnswer ReadLocalFile(const std::string& url, std::string_view path) {
    WebAnswer answer{.url = url};
    if (auto content = ReadFile(Path(path))) {
        answer.result = WebResult::Success;
        answer.body = std::move(*content);
    } else {
        answer.result = WebResult::NetworkFailure;
        answer.error = "Cannot read the file " + std::string(path);
    }
    return answer;
}

constexpr std::size_t mostKept = 64;    // open connections, and transfers for reuse

}    // namespace

/// A request in progress. The constructor sets the options that all requests share, because a successful transfer is reused for
/// the next request.
struct WebThread::Transfer {
    int id = 0;
    std::chrono::steady_clock::time_point begin;
    std::string text;
    std::string body;
    std::size_t maxBytes = 0;
    std::function<bool(std::string_view)> isTooLong;
    bool wasTooLong = false;
    CURL* handle = curl_easy_init();
    curl_mime* form = nullptr;
    curl_slist* headers = nullptr;
    char error[CURL_ERROR_SIZE] = "";

    Transfer() {
        curl_easy_setopt(handle, CURLOPT_PRIVATE, this);
        curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, error);
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Receive);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(handle, CURLOPT_BUFFERSIZE, 64L * 1024);    // a small file arrives in one piece
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 10L);
        curl_easy_setopt(handle, CURLOPT_SSL_VERIFYPEER, 1L);
        curl_easy_setopt(handle, CURLOPT_SSL_VERIFYHOST, 2L);
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_TCP_KEEPALIVE, 1L);    // notices a lost peer even without a time-out
        curl_easy_setopt(handle, CURLOPT_MAXAGE_CONN, 50L);     // some routers forget idle connections after a minute
        curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);       // a pending name look-up must not delay the shutdown
    }
    Transfer(const Transfer&) = delete;
    ~Transfer() {
        curl_easy_cleanup(handle);
        curl_mime_free(form);
        curl_slist_free_all(headers);
    }

    static std::size_t Receive(char* data, std::size_t, std::size_t size, void* self) {
        Transfer& transfer = *static_cast<Transfer*>(self);
        std::string& body = transfer.body;
        if (body.empty()) {
            constexpr curl_off_t largestReserve = 16 << 20;
            curl_off_t length = 0;    // as reported by the server; -1 if it isn't
            curl_easy_getinfo(transfer.handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
            body.reserve(static_cast<std::size_t>(std::clamp<curl_off_t>(length, 0, largestReserve)));
        }
        body.append(data, size);
        transfer.wasTooLong = body.size() > transfer.maxBytes || (transfer.isTooLong && transfer.isTooLong(body));
        return transfer.wasTooLong ? 0 : size;    // 0 ends the transfer
    }
};

WebThread::WebThread(OnDone onDone) : onDone(std::move(onDone)) {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi = curl_multi_init();
    curl_multi_setopt(multi, CURLMOPT_MAX_TOTAL_CONNECTIONS, 128L);                 // further requests wait for a free connection
    curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, static_cast<long>(mostKept));    // kept open for later requests
    newAddresses = curl_share_init();
    curl_share_setopt(newAddresses, CURLSHOPT_SHARE, CURL_LOCK_DATA_DNS);
    thread = std::thread([this] { Run(); });
}

WebThread::~WebThread() {
    {
        std::lock_guard lock(mutex);
        isStopping = true;
    }
    curl_multi_wakeup(multi);
    thread.join();
    for (const auto& [id, transfer] : transfers) curl_multi_remove_handle(multi, transfer->handle);
    transfers.clear();
    idle.clear();
    curl_multi_cleanup(multi);
    curl_share_cleanup(newAddresses);
}

void WebThread::Add(int id, WebRequest request) {
    bool isFirst;
    {
        std::lock_guard lock(mutex);
        isFirst = added.empty();
        added.emplace_back(id, std::move(request));
    }
    if (isFirst) curl_multi_wakeup(multi);    // expensive; one call is enough for all waiting requests
}

void WebThread::Cancel(int id) {
    {
        std::lock_guard lock(mutex);
        cancelled.push_back(id);
    }
    curl_multi_wakeup(multi);
}

void WebThread::Run() {
    while (TakeQueued()) {
        int running = 0, waiting = 0;
        curl_multi_perform(multi, &running);
        while (const CURLMsg* message = curl_multi_info_read(multi, &waiting))
            if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
        curl_multi_poll(multi, nullptr, 0, 1000, nullptr);    // shorter when a transfer needs it
    }
}

bool WebThread::TakeQueued() {
    std::vector<std::pair<int, WebRequest>> toBegin;
    std::vector<int> toCancel;
    {
        std::lock_guard lock(mutex);
        if (isStopping) return false;
        toBegin.swap(added);
        toCancel.swap(cancelled);
    }
    for (auto& [id, request] : toBegin)
        if (std::find(toCancel.begin(), toCancel.end(), id) == toCancel.end()) Begin(id, std::move(request));
    for (const int id : toCancel) {
        const auto transfer = transfers.extract(id);
        if (transfer) curl_multi_remove_handle(multi, transfer.mapped()->handle);
    }
    return true;
}

void WebThread::Begin(int id, WebRequest request) {
    if (const auto path = LocalPathOf(request.url); path && request.mayReadFiles) {
        onDone(id, ReadLocalFile(request.url, *path));
        return;
    }
    std::unique_ptr<Transfer> transfer;
    if (idle.empty()) {
        transfer = std::make_unique<Transfer>();
    } else {
        transfer = std::move(idle.back());
        idle.pop_back();
    }
    transfer->id = id;
    transfer->begin = std::chrono::steady_clock::now();
    transfer->error[0] = '\0';
    transfer->maxBytes = request.maxBytes;
    transfer->isTooLong = std::move(request.isTooLong);
    CURL* const handle = transfer->handle;
    const std::string url = EscapeUrl(request.url);
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, static_cast<long>(std::max(0, request.timeout)));
    constexpr long standstill = 100;    // bytes a second. On a slow line, each of many transfers gets little more
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.connectTimeout));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.stallTimeout));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, request.stallTimeout > 0 ? standstill : 0L);
    curl_easy_setopt(handle, CURLOPT_PROXY, IsOnThisMachine(url) ? "" : nullptr);

    if (request.text) {
        transfer->text = EscapeForm(*request.text);
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(transfer->text.size()));
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, transfer->text.c_str());
    } else if (!request.parts.empty()) {
        transfer->form = curl_mime_init(handle);
        for (const WebPart& part : request.parts) {
            curl_mimepart* const piece = curl_mime_addpart(transfer->form);
            curl_mime_name(piece, part.name.c_str());
            curl_mime_data(piece, part.content.data(), part.content.size());
            if (!part.fileName.empty()) curl_mime_filename(piece, part.fileName.c_str());
            if (!part.type.empty()) curl_mime_type(piece, part.type.c_str());
        }
        curl_easy_setopt(handle, CURLOPT_MIMEPOST, transfer->form);
    }
    if (request.text || !request.parts.empty()) {
        // Without this, a large body waits a second for a "continue" that many servers never send.
        transfer->headers = curl_slist_append(nullptr, "Expect:");
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, transfer->headers);
    }
    AvoidDeadConnections(handle, request);
    transfers.emplace(id, std::move(transfer));
    curl_multi_add_handle(multi, handle);
}

/// After a time-out, uses no connection that is older. When a phone changes its network, or a router forgets idle connections,
/// all of them are dead without a sign, and each would cost another time-out. A fresh request uses none at all, and closes the idle
/// ones: in a café, all of them may lead to its login page.
void WebThread::AvoidDeadConnections(CURL* handle, const WebRequest& request) const {
    const auto sinceTimeOut = std::chrono::floor<std::chrono::seconds>(std::chrono::steady_clock::now() - lastTimeOut);
    const auto age = request.isFresh ? 0 : sinceTimeOut.count();
    // HTTP/2 would join a connection in use, whatever its age.
    const bool isOldInUse =
        std::ranges::any_of(transfers, [&](const auto& running) { return running.second->begin < lastTimeOut; });
    // The age limit counts whole seconds, and must be at least 1.
    curl_easy_setopt(handle, CURLOPT_FRESH_CONNECT, isOldInUse || age < 2 ? 1L : 0L);
    curl_easy_setopt(handle, CURLOPT_MAXLIFETIME_CONN, static_cast<long>(std::max<std::int64_t>(1, age - 1)));
    // Other downloads keep their address, as a new one may lead to a silent server.
    curl_easy_setopt(handle, CURLOPT_SHARE, request.forgetsAddress ? newAddresses : nullptr);
    // Each look-up takes five seconds if the first name server is dead, so the version uses that of the query before it.
    const long oldestAddress = request.forgetsAddress ? 0 : request.isFresh ? 3 : 60;    // seconds
    curl_easy_setopt(handle, CURLOPT_DNS_CACHE_TIMEOUT, oldestAddress);
}

void WebThread::Finish(CURL* handle, CURLcode code) {
    Transfer* known = nullptr;
    curl_easy_getinfo(handle, CURLINFO_PRIVATE, &known);
    std::unique_ptr<Transfer> transfer = std::move(transfers.extract(known->id).mapped());
    curl_multi_remove_handle(multi, handle);
    if (code == CURLE_OPERATION_TIMEDOUT) lastTimeOut = std::chrono::steady_clock::now();

    long status = 0;
    const char* url = nullptr;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(handle, CURLINFO_EFFECTIVE_URL, &url);
    WebAnswer answer{.result = WebResult::Success, .status = static_cast<int>(status), .url = url ? url : ""};
    answer.body = std::move(transfer->body);
    if (code != CURLE_OK && !transfer->wasTooLong) {
        answer.result = WebResult::NetworkFailure;
        answer.error = transfer->error[0] ? transfer->error : curl_easy_strerror(code);
    } else if (status >= 400) {
        answer.result = WebResult::ServerFailure;
        answer.error = "The server answered with status " + std::to_string(status);
    } else if (transfer->wasTooLong) {
        answer.result = WebResult::BadContent;
        answer.error = "The answer is too long";
    }
    const int id = transfer->id;
    if (code == CURLE_OK && !transfer->headers && idle.size() < mostKept) {
        transfer->body.clear();
        idle.push_back(std::move(transfer));
    }
    onDone(id, std::move(answer));
}

}    // namespace engine
