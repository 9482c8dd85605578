#include "engine/web/Web.h"

#include <atomic>
#include <memory>
#include <unordered_map>

#include "engine/base/MainThread.h"
#include "engine/web/WebThread.h"

namespace engine {
namespace {

std::unordered_map<Web::Id, std::function<void(WebAnswer)>> openRequests;
Web::Id lastRequest = 0;
std::atomic<int> waitingAnswers = 0;

/// An answer that waits for the main thread. `waitingAnswers` counts it until it is delivered or dropped.
struct PostedAnswer {
    explicit PostedAnswer(WebAnswer answer) : answer(std::move(answer)) { ++waitingAnswers; }
    PostedAnswer(const PostedAnswer&) = delete;
    ~PostedAnswer() { --waitingAnswers; }

    WebAnswer answer;
};

void Deliver(Web::Id id, WebAnswer answer) {
    const auto request = openRequests.extract(id);
    if (request && request.mapped()) request.mapped()(std::move(answer));    // otherwise it was cancelled meanwhile
}

std::unique_ptr<WebThread>& Thread() {
    static std::unique_ptr<WebThread> thread;
    return thread;
}

}    // namespace

Web::Id Web::Send(WebRequest request, std::function<void(WebAnswer)> onDone) {
    if (!Thread()) {
        Thread() = std::make_unique<WebThread>([](int id, WebAnswer answer) {
            MainThread::Post(
                [id, posted = std::make_shared<PostedAnswer>(std::move(answer))] { Deliver(id, std::move(posted->answer)); });
        });
    }
    const Id id = ++lastRequest;
    openRequests.emplace(id, std::move(onDone));
    Thread()->Add(id, std::move(request));
    return id;
}

void Web::Cancel(Id id) {
    // Removed from the list first, because destroying the callback may cancel other requests.
    if (const auto dropped = openRequests.extract(id)) Thread()->Cancel(id);
}

int Web::CountOpen() { return static_cast<int>(openRequests.size()); }

bool Web::HasAnswerWaiting() { return waitingAnswers > 0; }

void Web::Stop() {
    Thread().reset();
    const auto dropped = std::exchange(openRequests, {});
}

WebCall::WebCall(WebRequest request)
    : id(Web::Send(std::move(request), [this](WebAnswer arrived) { answer = std::move(arrived); })) {}

void WebCall::Awaiter::await_suspend(Routine::Handle routine) const {
    routine.promise().isReady = [&call = call] { return call.IsDone(); };
    routine.promise().waitsForEndOfFrame = false;
}

}    // namespace engine
