#pragma once

#include <memory>
#include <string>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Copies of templates for everybody who shows something, used again when they are given back:
///     local id = SceneObjects.Create("effects/fire", "fire.template", true, function(id, fire) ... end,
///                                    LoadPriority.Normal, parent)
///     SceneObjects.Release(id)
/// Each request gets one call, unless it is released before: (id, object), or (0, nothing) when the template can't be
/// loaded. From `RenderSync` on it may come inside the request. Main thread only.
class SceneObjects {
public:
    using CompleteCallback = Callback<void(int id, SceneObject* instance)>;
    using CleanupCallback = Callback<void(SceneObject* instance)>;

    /// May go along with a request, to prepare the copy and to choose among those that are used again.
    class IRequester {
    public:
        virtual ~IRequester() = default;
        virtual void OnCreate(SceneObject& instance) = 0;
        /// The request got a used copy, which this one had asked for.
        virtual void OnGetInPool(IRequester* iOldRequester) = 0;
        /// Asked of who had the copy before.
        virtual bool IsCanGetInObjPool(IRequester* iRequester) = 0;
        virtual void Dispose() = 0;
    };

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();

    /// The id of the request; 0 when it is refused, and then no call comes. With `useGoPool` the copy may be a used one, and is
    /// kept for others when it is released.
    static int Create(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                      const CompleteCallback& complete, LoadPriority loadPriority, Transform* parent = nullptr);
    /// The same with numbers of the string pool.
    static int CreateInId(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                          LoadPriority loadPriority, Transform* parent = nullptr);
    static int CreateInIdWithRequester(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                                       LoadPriority loadPriority, const std::shared_ptr<IRequester>& iRequester);
    /// The same; the assets that the copy's components will fetch are loaded first.
    static int CreateAndAttachInId(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                                   LoadPriority loadPriority, Transform* parent = nullptr);
    static int CreateAndAttachInIdWithRequester(int bundleNameId, int assetNameId, bool useGoPool,
                                                const CompleteCallback& complete, LoadPriority loadPriority,
                                                const std::shared_ptr<IRequester>& iRequester);
    /// At once or not at all. It is given back with `ReleaseInObj`.
    static Ref<SceneObject> TryGetOrCreate(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                                           Transform* parent = nullptr);
    static Ref<SceneObject> TryGetOrCreateInId(int bundleNameId, int assetNameId, bool useGoPool, Transform* parent = nullptr);

    /// Gives a copy back, or withdraws the request. `cleanup` gets the copy some passes later, if it is kept for others. With
    /// `isDelayDestroy` the copy goes in the next pass: for callers inside a call of the copy itself.
    static void Release(int goItemId, const CleanupCallback& cleanup = nullptr, bool isDelayDestroy = false);
    /// False for an object that is not from here, or was given back already.
    static bool ReleaseInObj(Object* obj, const CleanupCallback& cleanup = nullptr);

    /// Where a copy in use comes from. False and two empty texts for other objects.
    static bool TryGetGoAbAssetName(SceneObject* sceneObject, std::string& abName, std::string& assetName);
    static Ref<SceneObject> TryGetGoTemplate(SceneObject* sceneObject);

    /// Off while the loading screen is open: then all waiting copies are made in one pass.
    static bool& isUseBudgetLimit;

    // Statistics.
    static int GetGoCount();                   // copies, in use and kept
    static int GetGoCountInPool();             // kept ones
    static int GetGoMemPolicyCountInPool();    // those of them that memory pressure alone does not destroy
    static int GetWaitCreatCount();            // requests that wait for their copy, the template being there
};

}    // namespace client
