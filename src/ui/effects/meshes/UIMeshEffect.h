#pragma once

#include <span>

#include "core/Client.h"
#include "engine/base/ListPool.h"
#include "engine/ui/graphics/BaseMeshEffect.h"

namespace client {

using UIVertexListPool = ListPool<UIVertex>;

/// Changes the vertices of a graphic. Each triangle has three, in drawing order, so a picture or a letter has six. Those of a
/// picture start at the bottom left (0 bottom left, 1 top left, 2 and 3 top right, 4 bottom right, 5 as 0), those of a letter
/// at the top left (0 top left, 1 top right, 2 and 3 bottom right, 4 bottom left, 5 as 0).
class UIMeshEffect : public BaseMeshEffect {
public:
    static void Describe();
    void ModifyMesh(MeshBuilder& mesh) override;

protected:
    /// Returning false leaves the mesh as it was. So does any vertex that ends up at NaN or infinity because of a wild setting.
    virtual bool Modify(std::vector<UIVertex>& verts) = 0;
};

/// The rectangle around all vertices.
Rectangle BoundsOf(std::span<const UIVertex> verts);
/// The position of a point within a range, as a fraction of its length; 0 if the range has no length.
float PartOfWay(float point, float start, float length);
/// Turns the vertices from `start` on into a layer of one colour, and appends an unchanged copy of them, which is drawn on top.
/// Returns the layer, so that the caller can move it.
std::span<UIVertex> AddLayer(std::vector<UIVertex>& verts, std::size_t start, const Color& color, bool useGraphicAlpha);

}    // namespace client
