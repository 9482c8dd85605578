#pragma once

#include <span>

#include "core/Client.h"
#include "engine/base/ListPool.h"
#include "engine/ui/graphics/BaseMeshEffect.h"

namespace client {

using UIVertexListPool = ListPool<UIVertex>;

/// Changes the corners of a graphic: three for each triangle, in the order in which they are drawn. So each picture and
/// each letter has six. They go around from the bottom left of a picture (0 bottom left, 1 top left, 2 and 3 top right,
/// 4 bottom right, 5 as 0), and from the top left of a letter (0 top left, 1 top right, 2 and 3 bottom right, 4 bottom
/// left, 5 as 0).
class UIMeshEffect : public BaseMeshEffect {
public:
    static void Describe();
    void ModifyMesh(MeshBuilder& mesh) override;

protected:
    /// False leaves the mesh as it was. So does a corner that has no place any more, because a setting is no number.
    virtual bool Modify(std::vector<UIVertex>& verts) = 0;
};

/// The rectangle around all corners.
Rectangle BoundsOf(std::span<const UIVertex> verts);
/// How far a point has come from the start of a way; 0 where there is no way.
float PartOfWay(float point, float start, float length);
/// Makes all corners from `start` on a layer of one colour, and puts them once more on top of it as they were. Answers the
/// layer, to be moved.
std::span<UIVertex> AddLayer(std::vector<UIVertex>& verts, std::size_t start, const Color& color, bool useGraphicAlpha);

}    // namespace client
