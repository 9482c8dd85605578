#pragma once

#include <cstdint>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/TypeInfo.h"

namespace client {

/// A component at the root of a template that fetches assets for its object. Implement what you need:
///     class MeshAttach final : public Component, public IAssetAttach { ... };
class IAssetAttach {
public:
    virtual ~IAssetAttach() = default;

    /// The template has been loaded: what all its copies share is made here, and dropped before it is unloaded.
    virtual void OnLoadTemplate() {}
    virtual void OnUnloadTemplate() {}

    /// The assets that a copy will fetch, so that they can be loaded ahead: textures, meshes and animation clips.
    struct AssetToFetch {
        std::int32_t guidStrId;
        const TypeInfo* type;
    };
    virtual void ListAssets(std::vector<AssetToFetch>& /*assets*/) const {}

    /// On a copy that is about to be used: how urgent its assets are.
    virtual void SetLoadPriority(LoadPriority /*loadPriority*/) {}
};

/// The same for animation clips, which are never less urgent than `ActorAnimationClip`.
class IAnimControllerAttach {
public:
    virtual ~IAnimControllerAttach() = default;
    virtual void SetLoadPriority(LoadPriority loadPriority) = 0;
};

}    // namespace client
