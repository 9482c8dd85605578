/*
 * Requests a copy of a template and keeps requesting it after failures until one arrives. `Send`
 * leads to `OnAnswer`, which after a failure schedules `SendLater`, and that leads back to `Send`.
 * The loan holds the only lasting pointer to its request; all callbacks hold weak ones, so
 * dropping the loan ends the cycle.
 */
#include "assets/pools/InstanceLoan.h"

#include "assets/delivery/RetryPause.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/pools/typed/TypedPools.h"
#include "render/kernel/SRPScheduler.h"

namespace client {

struct InstanceLoan::Request : std::enable_shared_from_this<Request> {
    void Send();
    void SendLater();
    void OnAnswer(int answeredId, SceneObject* instance);
    bool IsPaused() const;
    /// Does nothing if the loan is released before.
    void Delay(float seconds, void (*call)(Request& request));

    std::string bundleName, assetName;
    Ref<Transform> parent;
    SceneObjects::CompleteCallback onAnswer;
    int id = 0;    // in `SceneObjects`
    RetryPause retryPause;
};

void InstanceLoan::Request::Delay(float seconds, void (*call)(Request& request)) {
    const auto callLater = [call, weak = weak_from_this()] {
        if (const std::shared_ptr<Request> request = weak.lock()) call(*request);
    };
    SRPScheduler::Instance().Delay(callLater, seconds);
}

/// Whether the download of the bundle has just failed. All copies wait for the pool's next attempt, or each would request the
/// missing file by itself.
bool InstanceLoan::Request::IsPaused() const {
    const WebGLAssetPools& pools = TemplatePools::Instance().pools;
    return pools.IsRetryPaused(bundleName) && !pools.IsExistsAsset(bundleName, assetName);
}

void InstanceLoan::Request::Send() {
    // Without its parent, the cycle ends here: no answer and no further attempt follow.
    if (!parent) return;
    // Answers in a later call, so that `onAnswer` does not run while the constructor is still at
    // work.
    if (IsPaused()) return Delay(0, [](Request& request) { request.OnAnswer(0, nullptr); });
    const auto onDone = [weak = weak_from_this()](int answeredId, SceneObject* instance) {
        // The locked pointer keeps the request alive until `OnAnswer` returns, even if `onAnswer`
        // releases the loan.
        if (const std::shared_ptr<Request> request = weak.lock()) request->OnAnswer(answeredId, instance);
    };
    id = SceneObjects::Create(bundleName, assetName, true, onDone, LoadPriority::AttachEffect, parent.Get());
}

void InstanceLoan::Request::SendLater() {
    constexpr float checkInterval = 1;    // second
    // If the pause ends 2.5 seconds after the first check, the checks after about 1 and 2 seconds
    // wait again, and the one after about 3 sends.
    if (IsPaused())
        Delay(checkInterval, [](Request& request) { request.SendLater(); });
    else
        Send();
}

void InstanceLoan::Request::OnAnswer(int answeredId, SceneObject* instance) {
    // During the pool's pause, `retryPause` is not started, so waiting for the pool does not count
    // as a failed attempt of this loan.
    if (!instance) Delay(IsPaused() ? 0 : retryPause.Start(), [](Request& request) { request.SendLater(); });
    if (onAnswer) onAnswer(answeredId, instance);
}

InstanceLoan::InstanceLoan(std::string bundleName, std::string assetName, Transform& parent,
                           SceneObjects::CompleteCallback onAnswer)
    : request(std::make_shared<Request>()) {
    request->bundleName = std::move(bundleName);
    request->assetName = std::move(assetName);
    request->parent = &parent;
    request->onAnswer = std::move(onAnswer);
    request->Send();
}

void InstanceLoan::Release(bool isDelayDestroy) {
    // The loan is emptied first, so a second call does nothing.
    if (const auto released = std::exchange(request, nullptr)) SceneObjects::Release(released->id, nullptr, isDelayDestroy);
}

}    // namespace client
