#pragma once

#include <memory>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/object/Object.h"

namespace client {

class WebGLAssetPools;

/// The inside of an `AssetLoan`: a request to a pool, and then one of its references. A pool that is asked in another way
/// overrides how.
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

protected:
    /// The asset with one reference, or nothing.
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
    float nextTryTime = 0;    // after a failure
    int run = 0;              // of the pool, when it was last asked
};

/// An asset on loan from a pool. Ask for it once a frame until it is there. When the loan goes, it gives the asset back or stops
/// waiting for it:
///     AssetLoan<Mesh> mesh = MeshPools::Instance().Borrow(guidStrId, LoadPriority::High);
///     if (const Ref<Mesh> ready = mesh.TryGet()) Show(ready);
/// Loading starts with the first `TryGet`. Another holder may cancel it for everybody, and it may fail: the next `TryGet` starts
/// it again, after a failure once a second. A loan may be returned, moved or destroyed during its own `TryGet`. Once its pool has
/// stopped, it has nothing to give back.
template <class Asset>
class AssetLoan {
public:
    AssetLoan() = default;    // of nothing
    explicit AssetLoan(std::shared_ptr<AssetLoanRequest> request) : request(std::move(request)) {}
    template <class Other, class = std::enable_if_t<std::is_convertible_v<Other*, Asset*>>>
    AssetLoan(AssetLoan<Other>&& other) : request(std::move(other.request)) {}
    AssetLoan(AssetLoan&&) noexcept = default;
    AssetLoan& operator=(AssetLoan other) noexcept {
        std::swap(request, other.request);
        return *this;
    }
    ~AssetLoan() { Return(); }

    /// False when there is nothing to wait for: it has been returned, or its asset is unknown.
    explicit operator bool() const { return static_cast<bool>(request); }

    Ref<Asset> TryGet() {
        const std::shared_ptr<AssetLoanRequest> asked = request;    // this loan may be gone after the call
        return asked ? As<Asset>(asked->TryGet().Get()) : nullptr;
    }
    /// The asset if `TryGet` has found it. Asks for nothing.
    Ref<Asset> Get() const { return request ? As<Asset>(request->Get().Get()) : nullptr; }
    /// The last `TryGet` found that loading has failed.
    bool HasFailed() const { return request && request->HasFailed(); }

    /// Never lowers it.
    void RaisePriority(LoadPriority loadPriority) {
        if (request) request->RaisePriority(loadPriority);
    }
    /// Returning the loan early no longer cancels the load: the pool keeps the asset for the next one who wants it.
    void KeepLoad() {
        if (request) request->isLoadKept = true;
    }
    void Return() {
        if (const auto returned = std::exchange(request, nullptr)) returned->Return();
    }

    // For log messages; a loan of nothing has no names.
    const std::string& GetBundleName() const { return request->bundleName; }
    const std::string& GetAssetName() const { return request->assetName; }

private:
    template <class Other>
    friend class AssetLoan;
    std::shared_ptr<AssetLoanRequest> request;
};

}    // namespace client
