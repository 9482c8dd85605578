#pragma once

#include <memory>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/RetryPause.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/object/Object.h"

namespace client {

class WebGLAssetPools;

/// The state of an `AssetLoan`: first a request to a pool, then a reference from it. Pools with a different interface override
/// the protected functions.
class AssetLoanRequest {
public:
    AssetLoanRequest(WebGLAssetPools& pools, std::string bundleName, std::string assetName, LoadPriority loadPriority,
                     MemoryTag memoryTag);
    AssetLoanRequest(const AssetLoanRequest&) = delete;
    virtual ~AssetLoanRequest() = default;

    Ref<Object> TryGet();
    void Return();
    void RaisePriority(LoadPriority newLoadPriority);
    const Ref<Object>& Get() const { return asset; }
    bool HasFailed() const { return hasFailed; }

    const std::string bundleName, assetName;
    bool isLoadKept = false;
    bool isPauseShared = false;

protected:
    /// Returns the asset and adds a reference to it, or returns null.
    virtual Ref<Object> Ask(bool isRetryDownloadAgain);
    virtual bool IsLoadFail() const;
    virtual void ChangePriority();
    virtual void Release();
    virtual void Cancel();

    WebGLAssetPools& pools;
    LoadPriority loadPriority;

private:
    bool IsOfThisRun() const;

    enum class State { New, Waiting, Held, Returned } state = State::New;
    const MemoryTag memoryTag;
    Ref<Object> asset;
    bool hasFailed = false;
    RetryPause retryPause;
    int stopCount = 0;    // of the pool, at the last request
};

/// An asset on loan from a pool. Call `TryGet` once a frame until it returns the asset. The destructor releases the asset, or
/// cancels the request:
///     AssetLoan<Mesh> mesh = MeshPools::Instance().Borrow(guidStrId, LoadPriority::High);
///     if (const Ref<Mesh> ready = mesh.TryGet()) Show(ready);
/// Loading starts with the first `TryGet`. If another holder cancels it, the next `TryGet` starts it again. So does a `TryGet`
/// after a failure, when a `RetryPause` is over: after about a second at first, and in the end once a minute. A loan may be
/// returned, moved or destroyed during its own `TryGet`. After its pool has stopped, it releases nothing.
template <class Asset>
class AssetLoan {
public:
    AssetLoan() = default;    // an empty loan
    explicit AssetLoan(std::shared_ptr<AssetLoanRequest> request) : request(std::move(request)) {}
    template <class Other, class = std::enable_if_t<std::is_convertible_v<Other*, Asset*>>>
    AssetLoan(AssetLoan<Other>&& other) : request(std::move(other.request)) {}
    AssetLoan(AssetLoan&&) noexcept = default;
    AssetLoan& operator=(AssetLoan other) noexcept {
        std::swap(request, other.request);
        return *this;
    }
    ~AssetLoan() { Return(); }

    /// False for an empty loan: it has been returned, or its asset is unknown.
    explicit operator bool() const { return static_cast<bool>(request); }

    Ref<Asset> TryGet() {
        const std::shared_ptr<AssetLoanRequest> asked = request;    // the call may destroy this loan
        return asked ? As<Asset>(asked->TryGet().Get()) : nullptr;
    }
    /// The asset if `TryGet` has returned it before. Never starts loading.
    Ref<Asset> Get() const { return request ? As<Asset>(request->Get().Get()) : nullptr; }
    /// Whether loading had failed at the last `TryGet`.
    bool HasFailed() const { return request && request->HasFailed(); }

    /// For assets that many objects use, or that are replaced often: after a failed download, the loan only sends requests when the
    /// pause of the pool is over. Otherwise, each new figure, and each change of its level of detail, would request a missing file
    /// at once.
    void SharePause() {
        if (request) request->isPauseShared = true;
    }

    /// Raises the priority; never lowers it.
    void RaisePriority(LoadPriority loadPriority) {
        if (request) request->RaisePriority(loadPriority);
    }
    /// After this, returning the loan early does not cancel loading. The pool keeps the asset for later requests.
    void KeepLoad() {
        if (request) request->isLoadKept = true;
    }
    void Return() {
        if (const auto returned = std::exchange(request, nullptr)) returned->Return();
    }

    // For log messages. Not for empty loans.
    const std::string& GetBundleName() const { return request->bundleName; }
    const std::string& GetAssetName() const { return request->assetName; }

private:
    template <class Other>
    friend class AssetLoan;
    std::shared_ptr<AssetLoanRequest> request;
};

}    // namespace client
