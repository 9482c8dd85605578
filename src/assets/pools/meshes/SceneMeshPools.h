#pragma once

#include <map>
#include <string>

#include "assets/delivery/WalkableQueue.h"
#include "core/util/Singleton.h"
#include "engine/graphics/resources/Mesh.h"

namespace client {

/// Keeps the meshes of the last scene for the next one, as long as there is memory. Whoever loads such meshes asks here
/// first, tells what he has loaded, and gives back each mesh that he got on either way:
///     Ref<Mesh> mesh = SceneMeshPools::Instance().GetMesh(bundle, asset);
///     if (!mesh) SceneMeshPools::Instance().OnLoadMesh(bundle, asset, (mesh = file->Load<Mesh>(asset)).Get());
///     ...
///     SceneMeshPools::Instance().ReleaseMesh(bundle, asset, mesh);
class SceneMeshPools final : public Singleton<SceneMeshPools> {
public:
    void Initialize();
    void Update();
    void OnGameStop();

    /// Nothing to do for no mesh.
    void OnLoadMesh(const std::string& abName, const std::string& assetName, Mesh* mesh);
    /// Nothing when nobody has given it back yet.
    Ref<Mesh> GetMesh(const std::string& abName, const std::string& assetName);
    void ReleaseMesh(const std::string& abName, const std::string& assetName, const Ref<Mesh>& mesh);

private:
    using Name = std::pair<std::string, std::string>;    // bundle and asset
    struct MeshItem : QueueLink<MeshItem> {
        Name name;
        Ref<Mesh> mesh;    // from the first time that it was given back
        int userCount = 0;
        std::int32_t memSize = 0;    // of all that was loaded under this name
        float lastReleaseTime = 0;
    };
    MeshItem* Find(const std::string& abName, const std::string& assetName);
    void Unload(MeshItem& item);

    bool isInitialized = true;
    std::map<Name, MeshItem> meshes;
    WalkableQueue<MeshItem> waitDestroyList;    // all
    WalkableQueue<MeshItem>::Cursor destroyIter{waitDestroyList};
};

}    // namespace client
