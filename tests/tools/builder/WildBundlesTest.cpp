#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <random>

#include "GameBuilder.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/BundleWriter.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "script/DescribeAll.h"
#include "support/Apart.h"
#include "support/Rounds.h"

namespace client {
namespace {

/// Changes some bytes. Digits mostly become other digits, so that records stay readable but have other values.
std::string Mutate(std::string bytes, std::mt19937& random) {
    constexpr std::string_view digits = "0123456789999-e.";
    for (int changes = 1 + static_cast<int>(random() % 8); changes > 0; --changes) {
        // Records are stored before the large blocks.
        const std::size_t range = random() % 2 ? bytes.size() : std::min<std::size_t>(bytes.size(), 20000);
        char& byte = bytes[random() % range];
        byte = byte >= '0' && byte <= '9' ? digits[random() % digits.size()] : static_cast<char>(random());
    }
    // Correct the checksum, as an attacker would. Otherwise the file is refused before it is read.
    const std::uint64_t checksum = BundleWriter::FindChecksum(bytes);
    std::memcpy(&bytes[BundleWriter::checkedFrom - sizeof(checksum)], &checksum, sizeof(checksum));
    return bytes;
}

/// Loads everything in the bundle, adds it to the scene and runs some frames. False if the bundle is refused.
bool UseAll(const std::string& file) {
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromMemory(file);
    if (!bundle) return false;
    for (const Ref<Object>& asset : bundle->LoadAll(TypeOf<Object>()))
        if (const auto* pattern = As<SceneObject>(asset.Get())) Clone(*pattern);
    for (const std::string& name : bundle->GetAssetNames()) bundle->BuildScene(name);
    for (int frame = 0; frame < 3; ++frame) {
        FrameCalls::RunFrame();
        FrameCalls::RunRoutines();
        FrameCalls::RunLateFrame();
        UI::Update();
        Graphics::Render();
        FinishDestroys();
    }
    Scene::Clear();
    bundle->Unload(true);
    FinishDestroys();
    return true;
}

TEST(WildBundles, NeverEndTheProgram) {
    DescribeAll();
    const Path out = std::filesystem::temp_directory_path() / ("wild_bundles_" + std::to_string(::getpid()));
    builder::GameBuilder(Path(SOURCE_DIR) / "sample").Build(out);
    const int rounds = Rounds(20);
    std::vector<IsolatedWork> works;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(out)) {
        const std::string file = entry.is_regular_file() ? ReadFile(entry.path()).value() : "";
        if (!file.starts_with("BNDL")) continue;
        works.push_back([file, path = entry.path().string(), rounds](const Note& note) {
            if (!Graphics::Initialize({.width = 400, .height = 300, .isHeadless = true, .isSilent = true})) std::abort();
            int opened = 0;
            for (int round = 0; round < rounds; ++round) {
                note(Format("{0}, change {1}", path, round));
                std::mt19937 random(static_cast<unsigned>(round));
                opened += UseAll(round == 0 ? file : Mutate(file, random));
            }
            if (opened < 2) throw std::runtime_error("no changed bundle could be loaded");
        });
    }
    EXPECT_GT(works.size(), 10u);
    for (const std::string& failure : RunInProcesses(works)) ADD_FAILURE() << failure;
    std::filesystem::remove_all(out);
}

}    // namespace
}    // namespace client
