#pragma once

#include "scene/parts/PartsPictureFixture.h"
#include "support/MaterialsFixture.h"

namespace client {

/// Adds a material database to `PartsPictureFixture`. Mesh 1 is a flat square that faces up.
class PaintedPartsFixture : public PartsPictureFixture {
protected:
    static constexpr Vector3 ahead{-90, 0, 0};    // rotation that turns the square to the camera

    PaintedPartsFixture();
    ~PaintedPartsFixture() override;

    /// Adds a material with one texture, and returns its id. The arguments are the numbers of the full and the small texture.
    int AddMaterial(int full, int small);
    /// Loads the material database with all materials added so far.
    void StartMaterials();
    static void StopMaterials();

    void Step();
    static Color32 Middle() { return PixelAt(size / 2 + 1, size / 2 + 1); }
    static bool IsLoaded(const std::string& bundle);

private:
    DatabaseTables tables;
    Ref<AssetBundle> shaders;
};

}    // namespace client
