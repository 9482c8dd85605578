#pragma once

#include <memory>
#include <string>

#include "assets/pools/SceneObjects.h"

namespace client {

/// An effect on loan from `SceneObjects`: a copy of a template, shown below `parent` until the loan is released. If the template
/// can't be loaded, it is requested again after a `RetryPause`, so the copy still comes after an outage. After a failed download,
/// all loans from the same bundle share the pause of the pool.
///     effect = InstanceLoan("effects/fire", "flame.template", GetTransform());
/// Destroying or replacing the loan releases the copy, or cancels the request.
class InstanceLoan {
public:
    InstanceLoan() = default;    // an empty loan
    /// `onAnswer` is called after each attempt: with the id and the copy, or with 0 and null. It may release the loan. During the
    /// pause of the pool, the first attempt fails without a request.
    InstanceLoan(std::string bundleName, std::string assetName, Transform& parent,
                 SceneObjects::CompleteCallback onAnswer = nullptr);
    InstanceLoan(InstanceLoan&&) noexcept = default;
    InstanceLoan& operator=(InstanceLoan other) noexcept {
        std::swap(request, other.request);
        return *this;
    }
    ~InstanceLoan() { Release(); }

    /// `isDelayDestroy` delays the release to the next pass, for callers inside a call of the copy itself.
    void Release(bool isDelayDestroy = false);

private:
    struct Request;
    std::shared_ptr<Request> request;
};

}    // namespace client
