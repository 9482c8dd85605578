/*
 * Checks a map's source, places its things and collects the results in `scene`, `content` and
 * `tables`. `Build` keeps a fixed order: the ground first, since heights are taken from it, then
 * objects, effects, probes and places, and last the surroundings, the walk grid and the scene,
 * which draw on what was gathered before. `FillNode` does the part that the listed things share,
 * and `lastLink` is the one counter for link numbers. `DescribeForScripts` reads the results of
 * `Build`, so it comes afterwards.
 */
#include "MapBuilder.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/content/TreeReader.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Light.h"

namespace builder {
namespace {

// Rendering layers. `comesFirst` does not affect the drawing: it tells the client to load the object first.
constexpr std::uint32_t isDrawn = 1, isMirrored = 2, castsShadows = 4, takesProjectedShadows = 256, comesFirst = 1u << 15,
                        isInPictures = 1u << 16;
constexpr const char* groundLayer = "Walkable";
// A solid thing gets 1 + 65536 + 2 + 4 = 65543. A passable one gets only 65537, so it has neither
// a mirror image nor a shadow. The ground adds 256 to either.
std::uint32_t LayersOf(const MapSource::Thing& thing) {
    return isDrawn | isInPictures | (thing.isPassable ? 0 : isMirrored | castsShadows) |
           (thing.layer == groundLayer ? takesProjectedShadows : 0);
}

// The client stores viewing distances as classes. Objects are visible from somewhat farther away than effects.
constexpr float thingDistances[] = {70, 80, 90, 110, 120, 150, 180, 220, 260, 300};
constexpr float effectDistances[] = {30, 50, 70, 90, 120, 150, 180, 220, 260, 300};

// Rounds up to the next distance in the list: for 100, things get class 3 (110) and effects class
// 4 (120). Zero or less gives 10, one past the last class. So does a distance over 300, because no
// entry reaches it.
int DistanceClass(const auto& distances, float shownWithin) {
    if (shownWithin <= 0) return static_cast<int>(std::size(distances));
    return static_cast<int>(std::lower_bound(std::begin(distances), std::end(distances), shownWithin) - std::begin(distances));
}

}    // namespace

// For a file with the stem valley_main, `folder` is scenes/map/valley, while the scene keeps the
// full name. The content, tables and references are held by reference and must outlive the
// builder.
MapBuilder::MapBuilder(const Path& source, const Path& file, Content& content, ConfigurationPack& tables,
                       const References& references)
    : file(file),
      models(source / "models"),
      folder("scenes/map/" + engine::Replace(file.stem().string(), "_main", "")),
      map(ReadRecord<MapSource>(file)),
      content(content),
      tables(tables),
      references(references) {
    scene.name = file.stem().string();
    if (!scene.name.ends_with("_main")) throw SourceError(file, "the name of a map ends with _main");
}

template <class Item>
void MapBuilder::ForEach(const char* list, const std::vector<Item>& items, const auto& visit) {
    // Adds the item's place in the list to the error, such as objects[3]. This is why messages
    // thrown further down start with a dot and the name of a field. The first error ends the list.
    for (std::size_t i = 0; i < items.size(); ++i) {
        try {
            visit(items[i]);
        } catch (const ContentError& error) {
            throw error.Inside(list + ("[" + std::to_string(i) + "]"));
        }
    }
}

// Can succeed only once for each builder: a second run would find the map's own grid in `tables`
// and refuse the `sceneId`.
std::string MapBuilder::Build() {
    return InSource(file, [&] {
        // Written as a negated comparison so that NaN is refused too.
        if (!(map.cellSize > 0)) throw ContentError("cellSize: a length expected");
        if (!(map.minimap.size > 0)) throw ContentError("minimap.size: a length expected");
        if (map.minimap.pixels < 1 || map.minimap.pixels > 2048) throw ContentError("minimap.pixels: 1 to 2048 expected");
        // Waits for the checks above, because the picture divides by the size and its buffers grow
        // with the square of the pixels: 2048 pixels need 4096 x 4096 points.
        picture.emplace(map.minimap);
        // Finds maps that are already built, since each one leaves its grid in `tables` at the
        // end.
        if (std::any_of(tables.walkGrids.begin(), tables.walkGrids.end(),
                        [&](const auto& grid) { return grid.sceneId == map.sceneId; }))
            throw ContentError("sceneId: another map has the same one");
        // Adds all ground first, because other objects stand on it.
        ForEach("objects", map.objects, [&](const MapSource::Thing& thing) {
            if (thing.layer != groundLayer) return;
            for (const auto& [material, mesh] : FindModel(thing.model)) ground.Add(*mesh, PlaceOf(thing));
        });
        // Visits the ground again: the first pass only collected its triangles, this one makes its
        // renderers.
        ForEach("objects", map.objects, [&](const MapSource::Thing& thing) { AddThing(thing); });
        ForEach("effects", map.effects, [&](const MapSource::Effect& source) { AddEffect(source); });
        ForEach("probes", map.probes, [&](const MapSource::Probe& source) { AddProbe(source); });
        ForEach("places", map.places, [&](const MapSource::Place& source) { FillNode(scene.empties.emplace_back(), source); });
        AddSurroundings();
        // Needs the obstacles, which `AddThing` registers, so it must follow the objects.
        tables.walkGrids.push_back(ground.MakeWalkGrid(map.sceneId, map.cellSize));
        return scene.Write(tables.strings);
    });
}

// Loads a model at its first use and keeps it in `known`. The returned reference stays valid when
// more models are added, because a std::map does not move its elements.
const MapBuilder::Model& MapBuilder::FindModel(const std::string& name) {
    const auto [place, isNew] = known.try_emplace(name);
    if (isNew) {
        const std::optional<Path> path = ModelFile::Find(models, name);
        if (!path) throw ContentError(".model: there is no model " + name);
        place->second = ModelFile(*path).Merge();
    }
    return place->second;
}

// Two numbers take their height from the ground alone: obstacles are kept in a separate list, so
// nothing is set on top of another object. Three numbers are used as they are, even where there is
// no ground.
engine::Matrix4 MapBuilder::PlaceOf(const MapSource::Place& place) const {
    const std::vector<float>& at = place.position;
    engine::Vector3 position;
    if (at.size() == 3) {
        position = {at[0], at[1], at[2]};
    } else if (at.size() == 2) {
        const std::optional<float> height = ground.HeightAt(at[0], at[1]);
        if (!height) throw ContentError(".position: there is no ground here");
        position = {at[0], *height, at[1]};
    } else if (!at.empty()) {
        throw ContentError(".position: [x, z] or [x, y, z] expected");
    }
    return engine::Pose(position, engine::FromEuler(place.Turns()), engine::Vector3(place.scale));
}

void MapBuilder::FillNode(SceneFile::Node& node, const MapSource::Place& place) {
    // Column 3 of the matrix is the translation. Taking it from there includes the height that
    // `PlaceOf` looked up.
    node.position = engine::Vector3(PlaceOf(place)[3]);
    node.rotation = engine::FromEuler(place.Turns());
    node.scale = engine::Vector3(place.scale);
    node.tag = place.tag;
    node.layer = engine::Layers::NumberOf(place.layer);
    if (node.layer < 0) throw ContentError(".layer: there is no layer " + place.layer);
    // `links` can't reveal duplicates, because a name also enters it when a `with` mentions it
    // before its object is added. `taken` holds only names that a node has really claimed.
    if (!place.link.empty() && !taken.insert(place.link).second)
        throw ContentError(".link: something else has the link " + place.link);
    node.link = place.link.empty() ? ++lastLink : LinkOf(place.link);
    if (place.with.empty()) return;
    // Searches the whole source list, so the object may come later than the thing that follows it.
    // Effects, probes and places can't be followed.
    if (std::none_of(map.objects.begin(), map.objects.end(), [&](const auto& other) { return other.link == place.with; }))
        throw ContentError(".with: no object has the link " + place.with);
    node.parentLink = LinkOf(place.with);
}

// Gives a name its number at the first mention, whether by `link` or by `with`. If `lastLink` is 4
// and a door with its own link follows a house that comes later, the door gets 5 and the house 6.
// When the house is added, it finds the 6 waiting.
int MapBuilder::LinkOf(const std::string& name) {
    const auto [place, isNew] = links.try_emplace(name, lastLink + 1);
    if (isNew) scene.links.push_back({name, ++lastLink});
    return place->second;
}

// Makes one renderer for each material of the model. They are copies of the same record, so what
// is set before the loop holds for all parts, and the loop changes only links, material and mesh.
void MapBuilder::AddThing(const MapSource::Thing& thing) {
    // Selects the bundle below: 0 goes into the map's base bundle, 2 into high, and 1 into a
    // bundle for that mesh alone, so that it can be fetched separately.
    const int size = thing.arrives == MapSource::Arrival::Later ? 0 : thing.arrives == MapSource::Arrival::First ? 2 : 1;
    SceneFile::Renderer renderer;
    FillNode(renderer, thing);
    renderer.renderingLayers = LayersOf(thing);
    renderer.cullingDistance = DistanceClass(thingDistances, thing.shownWithin);
    renderer.meshSize = size;
    renderer.hasCollider = thing.hasCollider;
    if (thing.arrives == MapSource::Arrival::First) renderer.renderingLayers |= comesFirst;
    renderer.reflectionProbeUse = 1;
    renderer.lightmap = thing.lightmap;
    // The cast keeps the comparison signed. Otherwise -1, which means no lightmap, would turn into
    // a huge number and be refused.
    if (thing.lightmap >= static_cast<int>(map.lightmaps.size())) throw ContentError(".lightmap: the map has no such lightmap");
    if (thing.lightmapPlace.size() != renderer.lightmapPlace.size())
        throw ContentError(".lightmapPlace: four numbers expected, scale and offset");
    std::copy(thing.lightmapPlace.begin(), thing.lightmapPlace.end(), renderer.lightmapPlace.begin());
    // The first part keeps the parent that `with` gave it. Further parts replace it with this
    // link.
    const int first = renderer.link;
    bool isFirst = true;
    for (const auto& [material, mesh] : FindModel(thing.model)) {
        if (!isFirst) {    // further parts are shown and hidden with the first one
            renderer.parentLink = first;
            renderer.link = ++lastLink;
        }
        isFirst = false;
        if (material.empty()) throw ContentError(".model: a part of " + thing.model + " has no material");
        if (thing.lightmap >= 0 && mesh->uvs[1].empty())
            throw ContentError(".lightmap: the model " + thing.model + " has no second texture coordinates");
        renderer.material = references.NumberOfMaterial(material);
        const std::size_t meshCount = meshes.Items().size();
        // A known key returns its old number and the pool doesn't grow, so the mesh is stored
        // once. The size belongs to the key: a model used both as Later and as WhenNear is stored
        // twice, in different bundles.
        renderer.mesh = meshes.Add(thing.model + ":" + material + ":" + std::to_string(size));
        if (meshes.Items().size() > meshCount) {
            const std::string meshName = std::to_string(size) + "_" + std::to_string(renderer.mesh);
            const std::string bundle = folder + "/scenemeshs/" + (size == 0 ? "base" : size == 2 ? "high" : meshName);
            content.Add(bundle, MakeRawAsset(meshName + ".asset", "Mesh", mesh->Encode(), file));
        }
        scene.renderers.push_back(renderer);
        // Passable things stay off the minimap, so they don't cover the ground beneath them.
        if (!thing.isPassable) picture->Draw(*mesh, PlaceOf(thing));
        if (thing.layer != groundLayer && !thing.isPassable) ground.AddObstacle(*mesh, PlaceOf(thing));
    }
}

void MapBuilder::AddEffect(const MapSource::Effect& source) {
    if (!content.Find(source.asset)) throw ContentError(".asset: there is no asset " + source.asset);
    const std::size_t slash = source.asset.rfind('/');
    SceneFile::Effect& effect = scene.effects.emplace_back();
    FillNode(effect, source);
    effect.cullingDistance = DistanceClass(effectDistances, source.shownWithin);
    // The asset is split at its last slash: effects/fire/smoke.template gives the bundle
    // effects/fire and the name smoke.template.
    effect.bundleId = tables.strings.IdOf(source.asset.substr(0, slash));
    effect.assetId = tables.strings.IdOf(source.asset.substr(slash + 1));
}

void MapBuilder::AddProbe(const MapSource::Probe& source) {
    SceneFile::ReflectionProbe& probe = scene.reflectionProbes.emplace_back();
    FillNode(probe, source);
    probe.cubemapId = references.NumberOfAsset(source.cubeMap);
    probe.size = source.size;
    probe.blendDistance = source.blendDistance;
    probe.importance = source.importance;
}

void MapBuilder::AddSurroundings() {
    const bool isGradient = !map.air.gradient.empty();
    if (isGradient && map.air.gradient.size() != 3) throw ContentError("air.gradient: three colours expected");
    // The order of the gradient is 0 for above, 1 for the sides and 2 for below. Without a
    // gradient, all directions get the same ambient colour.
    const auto from = [&](int direction) { return isGradient ? map.air.gradient[direction] : map.air.ambient; };
    scene.environment = {.shadow = map.air.shadow,
                         .ambient = from(0),
                         .ambientGround = from(2),
                         .ambientEquator = from(1),
                         .ambientSky = from(0),
                         .fog = map.air.fog,
                         .ambientMode = static_cast<int>(isGradient ? engine::AmbientMode::Gradient : engine::AmbientMode::Flat),
                         .fogMode = static_cast<int>(engine::FogMode::Linear),
                         .fogStart = map.air.fogStart,
                         .fogEnd = map.air.fogEnd,
                         .hasFog = map.air.hasFog};
    // Only the first entry counts. The values are matched by position, so their order must follow
    // the members of the scene's record.
    if (!map.heightFog.empty()) {
        const MapSource::HeightFog& fog = map.heightFog.front();
        scene.heightFog = {true,          fog.color,      fog.density,    fog.rate,     fog.heightStart,
                           fog.heightEnd, fog.heightRate, fog.depthStart, fog.depthEnd, fog.depthRate};
    }

    SceneFile::Light& sun = scene.lights.emplace_back();
    sun.link = ++lastLink;
    sun.rotation = engine::FromEuler(map.sun.rotation);
    sun.type = static_cast<int>(engine::LightType::Directional);
    sun.color = map.sun.color;
    sun.intensity = map.sun.intensity;

    // Looks straight down on the same square that the picture shows: both use the minimap's centre
    // and half its side. The y of the centre is a z on the map.
    SceneFile::Camera& camera = scene.cameras.emplace_back();
    camera.link = ++lastLink;
    camera.position = {map.minimap.center.x, 100, map.minimap.center.y};
    camera.rotation = engine::FromEuler({90, 0, 0});
    camera.isOrthographic = true;
    camera.orthographicSize = map.minimap.size;
    camera.clear = static_cast<int>(engine::CameraClear::Color);
    camera.isMinimap = true;
    camera.minimapWidth = camera.minimapHeight = map.minimap.pixels;
    // The picture is finished only after `AddThing` has drawn all objects, so this can't move
    // ahead of them.
    content.Add(folder + "/minimap", MakeRawAsset("minimap.png", "Texture", picture->ToPng(), file));

    for (const std::string& lightmap : map.lightmaps)
        scene.lightmaps.push_back({references.NumberOfAsset(lightmap), references.NumberOfSmallPicture(lightmap)});
    if (!map.skyTexture.empty()) {
        scene.skyTextureId = references.NumberOfAsset(map.skyTexture);
        scene.lowSkyTextureId = references.NumberOfSmallPicture(map.skyTexture);
    }
    if (!map.skyModel.empty()) {
        for (const auto& [material, mesh] : FindModel(map.skyModel))
            content.Add(folder + "/sky", MakeRawAsset("sky.asset", "Mesh", mesh->Encode(), file));
        scene.skyMeshId = references.NumberOfAsset(folder + "/sky/sky.asset");
    }
}

std::string MapBuilder::DescribeForScripts() const {
    // Takes the last grid in the tables, which is this map's own only until another map is built.
    // Call it directly after `Build`.
    const ConfigurationPack::WalkGrid& grid = tables.walkGrids.back();
    const engine::Vector2 corner = ground.GetCorner(map.cellSize);
    return engine::Format(
        "[{0}] = {{scene = {0}, name = \"{1}\", width = {2}, height = {3}, walkable = {4}, cellSize = {5:R}, x = {6:R}, z = "
        "{7:R}}}",
        map.sceneId, scene.name, grid.width, grid.height,
        grid.cells.size() - std::count(grid.cells.begin(), grid.cells.end(), '\0'), map.cellSize, corner.x, corner.y);
}

}    // namespace builder
