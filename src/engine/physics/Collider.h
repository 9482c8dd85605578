#pragma once

#include <optional>

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

struct btDbvtNode;

namespace engine {

/// A shape that rays can hit. It follows its object; one that is disabled is not there.
class Collider : public Component {
public:
    static void Describe();

    void OnEnabled() override;
    void OnDisabled() override;

    /// The shape's fields have changed.
    void MarkChanged();

protected:
    /// Scripts write a field of the shape through this.
    template <class Shape, class Value>
    static auto Changing(Value Shape::*field) {
        return [field](Shape& self, Value value) {
            self.*field = value;
            self.MarkChanged();
        };
    }

    struct Hit {
        float part;    // of the way
        Vector3 normal;
    };
    /// Takes the shape as it stands in the world now, and tells the room it needs.
    virtual Bounds Place() = 0;
    /// Where the way from one point to another meets the placed shape first, from outside.
    virtual std::optional<Hit> Cast(Vector3 from, Vector3 to) const = 0;

private:
    friend class Physics;
    btDbvtNode* node = nullptr;
    std::size_t index = 0;         // in the list of colliders
    unsigned placedVersion = 0;    // of the transform; 0: not placed
};

}    // namespace engine
