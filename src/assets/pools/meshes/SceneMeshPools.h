#pragma once

#include <map>
#include <string>

#include "assets/delivery/WalkableQueue.h"
#include "core/util/Singleton.h"
#include "engine/graphics/resources/Mesh.h"

namespace client {

/// Keeps the meshes of the last scene for the next one while there is enough memory. Before loading a scene mesh, ask for it
/// here. Report each mesh loaded otherwise, and release each mesh from either source:
///     Ref<Mesh> mesh = SceneMeshPools::Instance().GetMesh(bundle, asset);
///     if (!mesh) SceneMeshPools::Instance().OnLoadMesh(bundle, asset, (mesh = file->Load<Mesh>(asset)).Get());
///     ...
///     SceneMeshPools::Instance().ReleaseMesh(bundle, asset, mesh);
class SceneMeshPools final : public Singleton<SceneMeshPools> {
public:
    void Initialize();
    void Update();
    void OnGameStop();

    /// Does nothing if `mesh` is null.
    void OnLoadMesh(const std::string& abName, const std::string& assetName, Mesh* mesh);
    /// Null if the mesh was never released.
    Ref<Mesh> GetMesh(const std::string& abName, const std::string& assetName);
    void ReleaseMesh(const std::string& abName, const std::string& assetName, const Ref<Mesh>& mesh);

private:
    using Name = std::pair<std::string, std::string>;    // bundle and asset
    struct MeshItem : QueueLink<MeshItem> {
        Name name;
        Ref<Mesh> mesh;    // null until the first release
        int userCount = 0;
        std::int32_t memSize = 0;    // of all meshes loaded under this name
        float lastReleaseTime = 0;
    };
    MeshItem* Find(const std::string& abName, const std::string& assetName);
    void Unload(MeshItem& item);

    bool isInitialized = true;
    std::map<Name, MeshItem> meshes;
    WalkableQueue<MeshItem> waitDestroyList;    // all meshes; `Update` skips those in use
    WalkableQueue<MeshItem>::Cursor destroyIter{waitDestroyList};
};

}    // namespace client
