#pragma once

#include <memory>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Creates copies of templates, and reuses them after their release:
///     local id = SceneObjects.Create("effects/fire", "fire.template", true, function(id, fire) ... end,
///                                    LoadPriority.Normal, parent)
///     SceneObjects.Release(id)
/// Each request gets one callback, unless it is released before: (id, object), or (0, null) if the template can't be loaded or the
/// parent has been destroyed. From `RenderSync` up, the callback may be called inside the request. Main thread only.
class SceneObjects {
public:
    using CompleteCallback = Callback<void(int id, SceneObject* instance)>;
    using CleanupCallback = Callback<void(SceneObject* instance)>;

    /// An optional part of a request that prepares the copy and controls the reuse of pooled copies.
    class IRequester {
    public:
        virtual ~IRequester() = default;
        virtual void OnCreate(SceneObject& instance) = 0;
        /// Called when this request gets a pooled copy. `iOldRequester` is that of the copy's previous request.
        virtual void OnGetInPool(IRequester* iOldRequester) = 0;
        /// Called on the requester that used a pooled copy before. Returns whether `iRequester` may reuse it.
        virtual bool IsCanGetInObjPool(IRequester* iRequester) = 0;
        virtual void Dispose() = 0;
    };

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();

    /// Returns the id of the request, or 0 if it is refused; then there is no callback. With `useGoPool`, the copy may be a
    /// reused one, and is kept for reuse when released.
    static int Create(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                      const CompleteCallback& complete, LoadPriority loadPriority, Transform* parent = nullptr);
    /// Like `Create`, with ids from `StringPool::LuaStringToId`.
    static int CreateInId(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                          LoadPriority loadPriority, Transform* parent = nullptr);
    static int CreateInIdWithRequester(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                                       LoadPriority loadPriority, const std::shared_ptr<IRequester>& iRequester);
    /// Like `CreateInId`, but first loads the assets that the copy's components need.
    static int CreateAndAttachInId(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                                   LoadPriority loadPriority, Transform* parent = nullptr);
    static int CreateAndAttachInIdWithRequester(int bundleNameId, int assetNameId, bool useGoPool,
                                                const CompleteCallback& complete, LoadPriority loadPriority,
                                                const std::shared_ptr<IRequester>& iRequester);
    /// Returns a copy if it can be made at once, otherwise null. Release it with `ReleaseInObj`.
    static Ref<SceneObject> TryGetOrCreate(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                                           Transform* parent = nullptr);
    static Ref<SceneObject> TryGetOrCreateInId(int bundleNameId, int assetNameId, bool useGoPool, Transform* parent = nullptr);

    /// Releases a copy, or cancels its request. If the copy is kept for reuse, `cleanup` is called with it some passes later.
    /// `isDelayDestroy` delays the release to the next pass, for callers inside a call of the copy itself.
    static void Release(int goItemId, const CleanupCallback& cleanup = nullptr, bool isDelayDestroy = false);
    /// Returns false for an object that was not created here, or has already been released.
    static bool ReleaseInObj(Object* obj, const CleanupCallback& cleanup = nullptr);

    /// Returns the names of a copy's template. For objects that are not copies in use, returns false and two empty texts.
    static bool TryGetGoAbAssetName(SceneObject* sceneObject, std::string& abName, std::string& assetName);
    static Ref<SceneObject> TryGetGoTemplate(SceneObject* sceneObject);

    /// Off while the loading screen is open, so that all waiting copies are created in one pass.
    static bool& isUseBudgetLimit;

    // Statistics.
    static int GetGoCount();                   // copies in use and in the pool
    static int GetGoCountInPool();             // copies in the pool
    static int GetGoMemPolicyCountInPool();    // pooled copies with a policy that keeps them longer than usual
    static int GetWaitCreatCount();            // requests with a loaded template that wait for their copy
};

}    // namespace client
