#pragma once

#include "assets/pools/materials/MaterialsTest.h"
#include "scene/parts/PartsPictureTest.h"

namespace client {

/// The same with a material database. The mesh 1 is a flat square, which looks up.
class PaintedPartsTest : public PartsPictureTest {
protected:
    static constexpr Vector3 ahead{-90, 0, 0};    // turns it to the camera

    PaintedPartsTest();
    ~PaintedPartsTest() override;

    /// The number of a new material with one texture, by the numbers of the full and the small one.
    int AddMaterial(int full, int small);
    /// All that were added are there.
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
