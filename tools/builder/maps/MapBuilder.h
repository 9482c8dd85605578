#pragma once

#include "Ground.h"
#include "MapPicture.h"
#include "MapSource.h"
#include "References.h"
#include "formats/SceneFile.h"
#include "models/ModelFile.h"

namespace builder {

/// Turns one map into the files that the client streams: a scene file with a record for each object, bundles with the meshes,
/// and the grid for path finding. Objects with the same model share their meshes.
class MapBuilder {
public:
    MapBuilder(const Path& source, const Path& file, Content& content, ConfigurationPack& tables, const References& references);

    /// Returns the body of the map's pack. Adds its meshes to the content and its grid to the tables.
    std::string Build();

    const std::string& GetName() const { return scene.name; }
    const Ground& GetGround() const { return ground; }
    /// The data that scripts need about the map, as a Lua table.
    std::string DescribeForScripts() const;

private:
    using Model = std::map<std::string, engine::Ref<engine::Mesh>>;    // by material

    /// Calls `visit` for each item of a list in the source. Errors name the item.
    template <class Item>
    static void ForEach(const char* list, const std::vector<Item>& items, const auto& visit);
    const Model& FindModel(const std::string& name);
    engine::Matrix4 PlaceOf(const MapSource::Place& place) const;
    void FillNode(SceneFile::Node& node, const MapSource::Place& place);
    void AddThing(const MapSource::Thing& thing);
    void AddEffect(const MapSource::Effect& source);
    void AddProbe(const MapSource::Probe& source);
    void AddSurroundings();
    int LinkOf(const std::string& name);

    const Path file, models;
    const std::string folder;    // of the map's own bundles
    MapSource map;
    Content& content;
    ConfigurationPack& tables;
    const References& references;
    std::map<std::string, Model> known;
    Ground ground;
    std::optional<MapPicture> picture;
    Pool<std::string> meshes;            // for the numbers of meshes: "model:material:size"
    std::map<std::string, int> links;    // includes links to objects that are added later
    std::set<std::string> taken;         // links whose object has been added
    int lastLink = 0;
    SceneFile scene;
};

}    // namespace builder
