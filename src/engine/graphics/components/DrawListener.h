#pragma once

#include <vector>

#include "engine/base/Ref.h"

namespace engine {

class Camera;
class Object;
class Renderer;

/// A component that prepares something before a camera draws a renderer: the picture in a mirror, for example.
///     void Mirror::OnEnabled() { Watch(*this, owner.GetComponent<Renderer>()); }
///     void Mirror::OnDisabled() { Watch(*this, nullptr); }
class DrawListener {
public:
    /// Called for each camera that sees the renderer, before the first of the cameras that are drawn together. So other cameras
    /// may be drawn from here.
    virtual void OnWillBeDrawn(Camera& camera) = 0;

    /// Calls the listeners of all renderers that the camera sees. For the code that draws cameras.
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
