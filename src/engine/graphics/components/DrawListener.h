#pragma once

#include <vector>

#include "engine/base/Ref.h"

namespace engine {

class Camera;
class Renderer;

/// A component that prepares something before a camera draws a renderer: the picture in a mirror, for example.
///     void Mirror::OnEnabled() { Watch(*this, owner.GetComponent<Renderer>()); }
///     void Mirror::OnDisabled() { Watch(*this, nullptr); }
class DrawListener {
public:
    /// Once for each camera that sees the renderer, before any of the cameras that draw together has begun: others may be drawn
    /// meanwhile.
    virtual void OnWillBeDrawn(Camera& camera) = 0;

    /// For those who draw.
    static void TellAll(Camera& camera);

protected:
    ~DrawListener() = default;
    void Watch(Object& self, const Ref<Renderer>& renderer);

private:
    struct Watched {
        Ref<DrawListener> listener;
        Ref<Renderer> renderer;
    };
    static std::vector<Watched>& All();
};

}    // namespace engine
