#include "render/features/terrain/TerrainData.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void JxTerrainObjSC::Describe() {
    Description<JxGrass>("JxGrass").Stored("template", &JxGrass::templateObject).Stored("listStatus", &JxGrass::listStatus);
    Description<JxTerrainObjSC>("JxTerrainObjSC")
        .Base<Component>()
        .Stored("ConvertType", &JxTerrainObjSC::ConvertType)
        .Stored("TerrainMaterial", &JxTerrainObjSC::TerrainMaterial)
        .Stored("TerrainMesh", &JxTerrainObjSC::TerrainMesh)
        .Stored("templates", &JxTerrainObjSC::templates)
        .Stored("listGrass", &JxTerrainObjSC::listGrass)
        .Stored("selectedLayer", &JxTerrainObjSC::selectedLayer);
}

void DescribeTerrainData() {
    JxTerrainObjSC::Describe();
    Description<JxTMDataBase>("JxTMDataBase").Base<Component>();
    Description<JxTMData>("JxTMData").Base<JxTMDataBase>().Stored("templates", &JxTMData::templates);
    Description<JxTMTemplate>("JxTMTemplate").Base<Component>().Stored("template", &JxTMTemplate::templateObject);
    Description<TerrainBillBObjSC>("TerrainBillBObjSC")
        .Base<Component>()
        .Stored("Render", &TerrainBillBObjSC::Render)
        .Stored("Transf", &TerrainBillBObjSC::Transf);
    Description<TerrainPartSC>("TerrainPartSC").Base<Component>();
    Description<TerrainPlantObjSC>("TerrainPlantObjSC").Base<Component>();
}

}    // namespace client
