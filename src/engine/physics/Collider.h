#pragma once

#include <optional>

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

struct btDbvtNode;

namespace engine {

/// A shape that rays can hit. It moves with its scene object. Rays pass through disabled colliders.
class Collider : public Component {
public:
    static void Describe();

    void OnEnabled() override;
    void OnDisabled() override;

    /// Call it after changing the shape's fields.
    void MarkChanged();

protected:
    /// The setter with which scripts and content write a field of the shape.
    template <class Shape, class Value>
    static auto Changing(Value Shape::*field) {
        return [field](Shape& self, Value value) {
            self.*field = value;
            self.MarkChanged();
        };
    }

    struct Hit {
        float part;    // the fraction of the way to the hit
        Vector3 normal;
    };
    /// Updates the shape to its object's current transform, and returns its bounds in the world.
    virtual Bounds Place() = 0;
    /// Where the way from one point to another first enters the placed shape. Empty when it misses the shape or starts inside.
    virtual std::optional<Hit> Cast(Vector3 from, Vector3 to) const = 0;

private:
    friend class Physics;
    btDbvtNode* node = nullptr;
    std::size_t index = 0;         // in the list of colliders
    unsigned placedVersion = 0;    // the transform's version at the last `Place`; 0: must be placed again
};

}    // namespace engine
