#include "ui/UIToolkitStartup.h"

#include <gtest/gtest.h>

#include "core/host/SystemInfos.h"

namespace client {
namespace {

TEST(UIToolkitStartup, WeakDevicesKeepFewerMeshes) {
    const auto countKept = [](MeshPool& pool) {
        for (int i = 0; i < 3000; ++i) pool.Release(std::make_unique<MeshBuilder>());
        return pool.Count();
    };
    for (const bool isWeak : {false, true}) {
        UIToolkitStartup::Initialize(isWeak, true);
        EXPECT_TRUE(SystemInfos::s_isAssetBundle) << "the same flag under two names";
        EXPECT_EQ(countKept(MeshPool::OfSkeletons()), isWeak ? 128u : 2048u);
        EXPECT_EQ(countKept(MeshPool::OfTexts()), isWeak ? 256u : 2048u);
        EXPECT_EQ(countKept(MeshPool::Plain()), isWeak ? 256u : 2048u);
    }
    UIToolkitStartup::Initialize(false, false);
    EXPECT_FALSE(SystemInfos::s_isAssetBundle);
}

}    // namespace
}    // namespace client
