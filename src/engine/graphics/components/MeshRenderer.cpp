/*
 * Registers the mesh holder and its renderer, and gives scripts a way to create simple shapes. The
 * renderer remembers the holder but asks it for the mesh each time, so an exchanged mesh is picked
 * up by the next call.
 */
#include "engine/graphics/components/MeshRenderer.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {

void MeshFilter::Describe() {
    Description<MeshFilter>("MeshFilter").Base<Component>().OnePerObject().Field("mesh", &MeshFilter::mesh);
}

void MeshRenderer::Describe() {
    Description<MeshRenderer>("MeshRenderer").Base<Renderer>();
    DescribeEnum<PrimitiveShape>("PrimitiveShape", {{"Sphere", PrimitiveShape::Sphere},
                                                    {"Capsule", PrimitiveShape::Capsule},
                                                    {"Cylinder", PrimitiveShape::Cylinder},
                                                    {"Cube", PrimitiveShape::Cube},
                                                    {"Plane", PrimitiveShape::Plane},
                                                    {"Quad", PrimitiveShape::Quad}});
    Extension<SceneObject>("MeshRenderer").Static("CreatePrimitive", [](PrimitiveShape shape) {
        // The object is named after its shape, such as "Cube". The filter has its mesh before the
        // renderer is added.
        SceneObject& object = SceneObject::Create(EnumOf<PrimitiveShape>().NameOf(static_cast<int>(shape)));
        object.AddComponent<MeshFilter>()->mesh = Mesh::Of(shape);
        object.AddComponent<MeshRenderer>();
        return &object;
    });
}

Mesh* MeshRenderer::GetDrawnMesh() {
    // Searches again as long as none was found, so the filter may also be added after the
    // renderer.
    if (!filter) filter = owner.GetComponent<MeshFilter>();
    return filter ? filter->mesh.Get() : nullptr;
}

}    // namespace engine
