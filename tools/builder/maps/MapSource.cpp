/*
 * Connects the names in a map's file with the members of `MapSource` and its nested types. The
 * strings are the file format: renaming one changes what authors must write, while renaming a
 * member needs only its pointer changed here. Values are not checked here; `MapBuilder` does that
 * when it builds the map.
 */
#include "MapSource.h"

#include "engine/object/Describe.h"

namespace builder {

void MapSource::Describe() {
    // `MapBuilder::AddThing` turns these into mesh sizes: Later is 0, WhenNear is 1 and First is
    // 2.
    engine::DescribeEnum<Arrival>("MapSource.Arrival",
                                  {{"Later", Arrival::Later}, {"First", Arrival::First}, {"WhenNear", Arrival::WhenNear}});
    // `turn` and `rotation` can be used together, as `Turns` adds them: a turn of 90 and a
    // rotation of [0, 30, 0] make 120 degrees about the vertical axis.
    engine::Description<Place>("MapSource.Place")
        .Stored("position", &Place::position)
        .Stored("turn", &Place::turn)
        .Stored("rotation", &Place::rotation)
        .Stored("scale", &Place::scale)
        .Stored("shownWithin", &Place::shownWithin)
        .Stored("tag", &Place::tag)
        .Stored("layer", &Place::layer)
        .Stored("link", &Place::link)
        .Stored("with", &Place::with);
    // The base brings in the fields of `Place`, so that a thing, effect or probe is positioned,
    // linked and layered in the same way as a plain place.
    engine::Description<Thing>("MapSource.Thing")
        .Base<Place>()
        .Stored("model", &Thing::model)
        .Stored("arrives", &Thing::arrives)
        .Stored("hasCollider", &Thing::hasCollider)
        .Stored("isPassable", &Thing::isPassable)
        .Stored("lightmap", &Thing::lightmap)
        .Stored("lightmapPlace", &Thing::lightmapPlace);
    engine::Description<Effect>("MapSource.Effect").Base<Place>().Stored("asset", &Effect::asset);
    engine::Description<Probe>("MapSource.Probe")
        .Base<Place>()
        .Stored("cubeMap", &Probe::cubeMap)
        .Stored("size", &Probe::size)
        .Stored("blendDistance", &Probe::blendDistance)
        .Stored("importance", &Probe::importance);
    // `gradient` wins over `ambient` when it isn't empty, and must then have exactly three
    // colours.
    engine::Description<Air>("MapSource.Air")
        .Stored("ambient", &Air::ambient)
        .Stored("gradient", &Air::gradient)
        .Stored("shadow", &Air::shadow)
        .Stored("fog", &Air::fog)
        .Stored("fogStart", &Air::fogStart)
        .Stored("fogEnd", &Air::fogEnd)
        .Stored("hasFog", &Air::hasFog);
    engine::Description<Sun>("MapSource.Sun")
        .Stored("rotation", &Sun::rotation)
        .Stored("color", &Sun::color)
        .Stored("intensity", &Sun::intensity);
    // `size` is half a side, so 50 shows a square of 100 metres. `pixels` may be 1 to 2048.
    engine::Description<Minimap>("MapSource.Minimap")
        .Stored("center", &Minimap::center)
        .Stored("size", &Minimap::size)
        .Stored("pixels", &Minimap::pixels)
        .Stored("background", &Minimap::background);
    engine::Description<HeightFog>("MapSource.HeightFog")
        .Stored("color", &HeightFog::color)
        .Stored("density", &HeightFog::density)
        .Stored("rate", &HeightFog::rate)
        .Stored("heightStart", &HeightFog::heightStart)
        .Stored("heightEnd", &HeightFog::heightEnd)
        .Stored("heightRate", &HeightFog::heightRate)
        .Stored("depthStart", &HeightFog::depthStart)
        .Stored("depthEnd", &HeightFog::depthEnd)
        .Stored("depthRate", &HeightFog::depthRate);
    // The four lists at the end keep their names in error messages, such as objects[3], so
    // `MapBuilder::Build` must use the same strings.
    engine::Description<MapSource>("MapSource")
        .Stored("sceneId", &MapSource::sceneId)
        .Stored("air", &MapSource::air)
        .Stored("sun", &MapSource::sun)
        .Stored("skyModel", &MapSource::skyModel)
        .Stored("skyTexture", &MapSource::skyTexture)
        .Stored("lightmaps", &MapSource::lightmaps)
        .Stored("minimap", &MapSource::minimap)
        .Stored("heightFog", &MapSource::heightFog)
        .Stored("cellSize", &MapSource::cellSize)
        .Stored("objects", &MapSource::objects)
        .Stored("effects", &MapSource::effects)
        .Stored("probes", &MapSource::probes)
        .Stored("places", &MapSource::places);
}

}    // namespace builder
