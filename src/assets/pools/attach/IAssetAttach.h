#pragma once

#include <cstdint>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/TypeInfo.h"

namespace client {

/// Interface of components at the root of a template that load assets for its object. Override only what you need:
///     class MeshAttach final : public Component, public IAssetAttach { ... };
class IAssetAttach {
public:
    virtual ~IAssetAttach() = default;

    /// Called when the template has been loaded, to create what all its copies share. `OnUnloadTemplate` must free that again.
    virtual void OnLoadTemplate() {}
    virtual void OnUnloadTemplate() {}

    /// Lists the assets that a copy will load, for preloading: textures, meshes and animation clips.
    struct AssetToFetch {
        std::int32_t guidStrId;
        const TypeInfo* type;
    };
    virtual void ListAssets(std::vector<AssetToFetch>& /*assets*/) const {}

    /// Called on a copy before it is used, with the priority for loading its assets.
    virtual void SetLoadPriority(LoadPriority /*loadPriority*/) {}
};

/// The interface for components that load animation clips. Their priority is at least `ActorAnimationClip`.
class IAnimControllerAttach {
public:
    virtual ~IAnimControllerAttach() = default;
    virtual void SetLoadPriority(LoadPriority loadPriority) = 0;
};

}    // namespace client
