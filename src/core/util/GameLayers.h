#pragma once

#include <initializer_list>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// The number of a layer by its name, looked up on first use. -1 if there is no such layer.
class NamedLayer {
public:
    explicit constexpr NamedLayer(const char* name) : name(name) {}
    operator int() const;

private:
    const char* name;
    mutable bool isKnown = false;
    mutable int number = -1;
};

/// The layers of the client: `object.SetLayer(GameLayers::UI3D)`.
struct GameLayers {
    static void Describe();

    /// For rays and cameras: `GameLayers::MaskOf({GameLayers::Walkable, GameLayers::Water})`. Ignores all but 0 to 31.
    static LayerMask MaskOf(std::initializer_list<int> layers);

    static constexpr int Default = 0;
    static inline const NamedLayer Walkable{"Walkable"};
    static inline const NamedLayer Clickable{"Clickable"};
    static inline const NamedLayer MainRole{"MainRole"};
    static inline const NamedLayer Role{"Role"};
    static inline const NamedLayer Water{"Water"};
    static inline const NamedLayer BigBuilding{"BigBuilding"};
    static inline const NamedLayer UI3D{"UI3D"};
    static inline const NamedLayer UI3DTerrain{"UI3DTerrain"};
    static inline const NamedLayer UI3DEffect{"UI3DEffect"};
    static inline const NamedLayer UIScene{"UIScene"};
    static inline const NamedLayer ImportantCullingDec1{"ImportantCullingDec1"};
    static inline const NamedLayer ImportantCullingDec2{"ImportantCullingDec2"};
    static inline const NamedLayer ImportantCulling1{"ImportantCullingInc1"};
    static inline const NamedLayer ImportantCulling2{"ImportantCullingInc2"};
    static inline const NamedLayer ImportantCullingMax{"ImportantCullingMax"};
    static inline const NamedLayer CastShadow{"CastShadow"};
    static inline const NamedLayer UIEffect1{"UIEffect1"};
    static inline const NamedLayer Invisible{"Invisible"};
    static inline const NamedLayer FlyRoad{"Invisible"};    // has no layer of its own
    static inline const NamedLayer Effects{"Effects"};
};

}    // namespace client
