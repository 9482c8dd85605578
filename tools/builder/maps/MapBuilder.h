#pragma once

#include "Ground.h"
#include "MapPicture.h"
#include "MapSource.h"
#include "References.h"
#include "formats/SceneFile.h"
#include "models/ModelFile.h"

namespace builder {

/// Turns one map into what the client streams: a scene file with a record for each thing, bundles with the meshes, and
/// the grid on which paths are found. Things of one model share their meshes.
class MapBuilder {
public:
    MapBuilder(const Path& source, const Path& file, Content& content, ConfigurationPack& tables, const References& references);

    /// The body of the map's pack. Its meshes go into the content, its grid into the tables.
    std::string Build();

    const std::string& GetName() const { return scene.name; }
    const Ground& GetGround() const { return ground; }
    /// What scripts need to know of it, as a Lua table.
    std::string DescribeForScripts() const;

private:
    using Model = std::map<std::string, engine::Ref<engine::Mesh>>;    // by material

    /// For each of a list of the map; an error tells which one it is.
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
    Pool<std::string> meshes;            // their numbers, by model, material and arrival
    std::map<std::string, int> links;    // also of things that are still to come
    std::set<std::string> taken;         // links whose thing is there
    int lastLink = 0;
    SceneFile scene;
};

}    // namespace builder
