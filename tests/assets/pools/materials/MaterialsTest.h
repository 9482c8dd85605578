#pragma once

#include "assets/pools/PoolsTest.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/materials/MaterialPools.h"

namespace client {

/// A material database, table by table as the packs hold it.
struct DatabaseTables {
    using Rows = std::vector<std::string>;
    Rows names, values, properties, textures, keywords, shaders, materials;
    int headCount = 8;

    static std::string Float(int name, float value);
    static std::string Values(int name, int type, int value);    // a colour 1, a vector 2, the place of a texture 3
    static std::string Set(const Rows& properties);
    static std::string Material(int shader, int properties, int keywords, int queue, const std::vector<int>& textures);

    std::string Write() const;
};

/// A database with textures that can be loaded. The first record is never built; each of the others shows something else.
class MaterialsTest : public PoolsTest {
protected:
    MaterialsTest();
    ~MaterialsTest() override;

    /// The texture of the lost one is unknown, that of the last one in a bundle that is not there.
    enum Id { None, Glass, Stone, Roof, Sign, Lost, Gone, Count };

    /// What the start and the end of a game do.
    void Start();
    static void Stop();
    static void Pass(int count = 1, double seconds = 0.01);
    /// All that a material sets, with its queue and keywords.
    static std::string Look(const Ref<Material>& material);

    DatabaseTables tables;
    Ref<AssetBundle> shaders;
};

}    // namespace client
