#pragma once

#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/materials/MaterialPools.h"
#include "support/PoolsFixture.h"

namespace client {

/// Builds the section of the material database from its tables.
struct DatabaseTables {
    using Rows = std::vector<std::string>;
    Rows names, values, properties, textures, keywords, shaders, materials;
    int headCount = 8;

    static std::string Float(int name, float value);
    static std::string Values(int name, int type, int value);    // type: 1 colour, 2 vector, 3 scale and offset of a texture
    static std::string Set(const Rows& properties);
    static std::string Material(int shader, int properties, int keywords, int queue, const std::vector<int>& textures);

    std::string Write() const;
};

/// A material database with textures that can be loaded. Record 0 is never used; each of the others tests something else.
class MaterialsFixture : public PoolsFixture {
protected:
    MaterialsFixture();
    ~MaterialsFixture() override;

    /// The texture of `Lost` is unknown; that of `Gone` is in a missing bundle.
    enum Id { None, Glass, Stone, Roof, Sign, Lost, Gone, Count };

    /// Start and stop the services as a game does.
    void Start();
    static void Stop();
    static void Pass(int count = 1, double seconds = 0.01);
    /// The render queue, keywords and values of a material as text.
    static std::string Look(const Ref<Material>& material);

    DatabaseTables tables;
    Ref<AssetBundle> shaders;
};

}    // namespace client
