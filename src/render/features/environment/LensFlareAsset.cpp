/*
 * Describes the stored form of a lens flare, from the light's own values down to the single spots.
 * The calls form a chain: `FlareLightData` describes `LensFlareAsset`, which describes
 * `SpriteData`, so a user of the outermost type needs just one call. The quoted names are separate
 * from the C++ identifiers, and stored data refers to the quoted ones.
 */
#include "render/features/environment/LensFlareAsset.h"

#include "engine/object/Describe.h"

namespace client {

void SpriteData::Describe() {
    Description<SpriteData>("SpriteData")
        .Stored("useLightColor", &SpriteData::useLightColor)
        .Stored("useRotation", &SpriteData::useRotation)
        .Stored("index", &SpriteData::index)
        .Stored("block", &SpriteData::block)
        .Stored("scale", &SpriteData::scale)
        .Stored("offset", &SpriteData::offset)
        .Stored("color", &SpriteData::color);
}

void LensFlareAsset::Describe() {
    DescribeEnum<FlareTexModel>("FlareTexModel", {{"_1x1", FlareTexModel::_1x1},
                                                  {"_2x2", FlareTexModel::_2x2},
                                                  {"_4x4", FlareTexModel::_4x4},
                                                  {"_Mega", FlareTexModel::_Mega},
                                                  {"_1L4S", FlareTexModel::_1L4S},
                                                  {"_1L2M8S", FlareTexModel::_1L2M8S}});
    // `spriteBlocks` below is a list of these records, as `flareTexModel` is a value of the enum
    // above.
    SpriteData::Describe();
    Description<LensFlareAsset>("LensFlareAsset")
        .Base<Object>()
        .Stored("flareSprite", &LensFlareAsset::flareSprite)
        .Stored("fadeWithScale", &LensFlareAsset::fadeWithScale)
        .Stored("fadeWithAlpha", &LensFlareAsset::fadeWithAlpha)
        .Stored("spriteBlocks", &LensFlareAsset::spriteBlocks)
        .Stored("flareTexModel", &LensFlareAsset::flareTexModel);
}

void FlareLightData::Describe() {
    LensFlareAsset::Describe();
    // The asset is held by reference, so several lights can share one set of spots and still
    // differ in colour and brightness.
    Description<FlareLightData>("FlareLightData")
        .Stored("asset", &FlareLightData::asset)
        .Stored("color", &FlareLightData::color)
        .Stored("Brightness", &FlareLightData::Brightness)
        .Stored("directional", &FlareLightData::directional)
        .Stored("ignoreLayers", &FlareLightData::ignoreLayers);
}

}    // namespace client
