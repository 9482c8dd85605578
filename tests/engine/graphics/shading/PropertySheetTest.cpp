#include "engine/graphics/shading/PropertySheet.h"

#include <gtest/gtest.h>

#include "engine/graphics/resources/Texture.h"

namespace engine {
namespace {

TEST(PropertySheet, RemovingAPropertyReleasesItsTextureAndKeepsTheOthers) {
    PropertySheet sheet;
    const Ref<Texture> stays = MakeAsset<Texture>();
    for (int i = 0; i < 3; ++i) {
        const Ref<Texture> goes = MakeAsset<Texture>();
        const std::int32_t others = goes->GetLife()->references;
        sheet.SetFloat("_First", 1);
        sheet.SetVector("_Second", {2, 3, 4, 5});
        sheet.SetFloat("_Third", 6);
        sheet.SetTexture("_Goes", goes);
        sheet.SetTexture("_Stays", stays);
        sheet.SetTexture("_Number", goes);
        sheet.SetFloat("_Number", 7);
        for (const char* name : {"_Goes", "_Second", "_Nowhere"}) sheet.Remove(name);
        EXPECT_FALSE(sheet.Has("_Goes") || sheet.Has("_Second"));
        EXPECT_EQ(sheet.GetFloat("_First"), 1);
        EXPECT_EQ(sheet.GetFloat("_Third"), 6);
        EXPECT_EQ(sheet.GetFloat("_Number"), 7);
        EXPECT_EQ(sheet.GetTexture("_Stays"), stays);
        EXPECT_EQ(goes->GetLife()->references, others) << "a removed texture must be released";
    }
}

}    // namespace
}    // namespace engine
