#pragma once

#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/lua/State.h"
#include "engine/object/Json.h"
#include "engine/object/SceneObject.h"
#include "support/DeliveryFixture.h"
#include "support/PackWriter.h"

namespace client {

/// A component that counts calls.
class Probe final : public Component, public IAssetAttach {
public:
    static void Describe();
    void OnCreated() override { ++created; }
    void OnEnabled() override;
    void OnDisabled() override { --enabled; }
    void OnLoadTemplate() override { ++templates; }
    void OnUnloadTemplate() override { --templates; }
    void SetLoadPriority(LoadPriority loadPriority) override { priority = loadPriority; }

    static inline int created = 0, enabled = 0, templates = 0;
    static inline LoadPriority priority{};
    static inline std::function<void()> onEnabled;
};

/// The asset pools with real bundles, which are on the disk as if they had been downloaded before. Nothing is loaded until `Pass`
/// runs.
class PoolsFixture : public DeliveryFixture {
protected:
    PoolsFixture();
    ~PoolsFixture() override;

    struct Asset {
        std::string name;
        std::string type = "SceneObject";
        Json record = {{"components", {{{"type", "Probe"}}}}};
        std::vector<std::string> blocks = {};
    };
    /// `count` is the number of assets in the manifest. If it is larger than the real number, the file stays loaded.
    void Publish(const std::string& bundle, const std::vector<Asset>& assets, int count = 1000,
                 const std::vector<std::string>& needs = {});

    /// Runs one pass of the loading loop, and the end of its frame.
    static void Pass(double seconds = 0.01);
    static void Pass(int count, double seconds) {
        while (count-- > 0) Pass(seconds);
    }
    static void StartServices();
    static void StopServices();
    /// Sets the memory that the process uses in addition to the pools' assets, in MB.
    static void UseMemory(int megabytes);

    packs::Texts texts;

private:
    std::string records;
};

/// Adds scripts. The Lua function `hear` is a callback that records its arguments, and stores objects in `objects` by id.
class ScriptPoolsFixture : public PoolsFixture {
protected:
    ScriptPoolsFixture();

    void Run(const std::string& script);
    /// Evaluates a Lua expression, and returns the result as text.
    std::string Get(const std::string& expression);
    /// The ids that `hear` has received since the last call; "!" marks those without an object.
    std::string TakeHeard();

    lua::ScriptReader reader;
    lua::State state{reader};
};

}    // namespace client
