#pragma once

#include "core/Client.h"
#include "engine/graphics/components/MeshRenderer.h"

// Data that terrain tools store in a scene. The game does not read it.
namespace client {

struct JxGrass {
    Ref<SceneObject> templateObject;
    std::vector<Vector3> listStatus;    // positions of the plants
};

class JxTerrainObjSC final : public Component {
public:
    static void Describe();

    std::string ConvertType;
    Ref<Material> TerrainMaterial;
    Ref<MeshFilter> TerrainMesh;
    std::vector<Ref<SceneObject>> templates;
    std::vector<JxGrass> listGrass;
    int selectedLayer = 0;
};

class JxTMDataBase : public Component {};
class JxTMData final : public JxTMDataBase {
public:
    std::vector<Ref<SceneObject>> templates;
};
class JxTMTemplate final : public Component {
public:
    Ref<SceneObject> templateObject;
};

class TerrainBillBObjSC final : public Component {
public:
    Ref<Renderer> Render;
    Ref<Transform> Transf;
};
class TerrainPartSC final : public Component {};
class TerrainPlantObjSC final : public Component {};

void DescribeTerrainData();

}    // namespace client
