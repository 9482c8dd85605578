#pragma once

#include "engine/graphics/device/NameId.h"
#include "engine/graphics/resources/RenderTexture.h"

namespace engine {

/// Something that a command buffer can draw into or read: a texture, a named temporary, the target of the current camera, or
/// the target that is already bound.
struct TargetId {
    enum class Kind : std::uint8_t { None, Bound, CameraTarget, Texture, Named };
    Kind kind = Kind::None;
    bool isDepth = false;    // refers to its depth buffer instead
    int mip = 0;
    PropertyId name;
    Ref<Texture> texture;

    TargetId() = default;
    TargetId(const Ref<Texture>& texture) : kind(texture ? Kind::Texture : Kind::None), texture(texture) {}
    TargetId(const Ref<RenderTexture>& texture) : TargetId(Ref<Texture>(texture)) {}
    static TargetId Bound() { return Of(Kind::Bound, {}); }
    static TargetId CameraTarget() { return Of(Kind::CameraTarget, {}); }
    static TargetId Named(PropertyId name) { return Of(Kind::Named, name); }
    TargetId Depth() const {
        TargetId copy = *this;
        copy.isDepth = true;
        return copy;
    }
    TargetId Mip(int level) const {
        TargetId copy = *this;
        copy.mip = level;
        return copy;
    }

    friend bool operator==(const TargetId&, const TargetId&) = default;

private:
    static TargetId Of(Kind kind, PropertyId name) {
        TargetId id;
        id.kind = kind;
        id.name = name;
        return id;
    }
};

}    // namespace engine
