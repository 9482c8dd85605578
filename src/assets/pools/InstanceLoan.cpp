#include "assets/pools/InstanceLoan.h"

#include "assets/delivery/RetryPause.h"
#include "render/kernel/SRPScheduler.h"

namespace client {

struct InstanceLoan::Request : std::enable_shared_from_this<Request> {
    void Send();
    void OnAnswer(int answeredId, SceneObject* instance);

    std::string bundleName, assetName;
    Ref<Transform> parent;
    SceneObjects::CompleteCallback onAnswer;
    int id = 0;    // in `SceneObjects`
    RetryPause retryPause;
};

void InstanceLoan::Request::Send() {
    if (!parent) return;
    const auto onDone = [weak = weak_from_this()](int answeredId, SceneObject* instance) {
        if (const std::shared_ptr<Request> request = weak.lock()) request->OnAnswer(answeredId, instance);
    };
    id = SceneObjects::Create(bundleName, assetName, true, onDone, LoadPriority::AttachEffect, parent.Get());
}

void InstanceLoan::Request::OnAnswer(int answeredId, SceneObject* instance) {
    if (!instance) {
        const auto sendAgain = [weak = weak_from_this()] {
            if (const std::shared_ptr<Request> request = weak.lock()) request->Send();
        };
        SRPScheduler::Instance().Delay(sendAgain, retryPause.Start());
    }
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
    if (const auto released = std::exchange(request, nullptr)) SceneObjects::Release(released->id, nullptr, isDelayDestroy);
}

}    // namespace client
