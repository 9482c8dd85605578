#pragma once

#include "assets/delivery/DeliveryTest.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/lua/State.h"
#include "engine/object/Json.h"
#include "engine/object/SceneObject.h"
#include "support/PackWriter.h"

namespace client {

/// A component that notes what happens to it.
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

/// The pools over real bundles, which lie on the disk as if they had been downloaded before. Nothing arrives until a
/// `Pass` reads it.
class PoolsTest : public DeliveryTest {
protected:
    PoolsTest();
    ~PoolsTest() override;

    struct Asset {
        std::string name;
        std::string type = "SceneObject";
        Json record = {{"components", {{{"type", "Probe"}}}}};
        std::vector<std::string> blocks = {};
    };
    /// `count` is what the manifest tells of it; with more than there are the file stays loaded.
    void Publish(const std::string& bundle, const std::vector<Asset>& assets, int count = 1000,
                 const std::vector<std::string>& needs = {});

    /// One pass of the loading loop, and the end of its frame.
    static void Pass(double seconds = 0.01);
    static void Pass(int count, double seconds) {
        while (count-- > 0) Pass(seconds);
    }
    static void StartServices();
    static void StopServices();
    /// What the process takes beside the pools' own count, in MB.
    static void UseMemory(int megabytes);

    packs::Texts texts;

private:
    std::string records;
};

/// With scripts. `hear` is a callback that notes what it gets, and keeps it in `objects` by id.
class ScriptPoolsTest : public PoolsTest {
protected:
    ScriptPoolsTest();

    void Run(const std::string& script);
    /// What an expression gives, as text.
    std::string Get(const std::string& expression);
    /// The ids that `hear` got since the last question; "!" marks those without an object.
    std::string TakeHeard();

    lua::ScriptReader reader;
    lua::State state{reader};
};

}    // namespace client
