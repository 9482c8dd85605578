/*
 * Tests the service that makes copies of templates, from the queued request to the pooled copy
 * that is finally destroyed. The Lua helper create passes the fixture's callback hear, which
 * records answers in heard and objects in objects, and TakeHeard reads and clears the former. Load
 * brings a template into memory first, so that an urgent request can be answered inside the call,
 * while others are answered as passes run. Ids count up from 1 after the services start, which
 * many expected texts rely on, and the static counters of Probe show how many copies were made or
 * enabled.
 */
#include <algorithm>
#include <random>
#include <set>

#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/WebGLGameEngineEvent.h"
#include "engine/object/Scene.h"
#include "engine/ui/RectTransform.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

using testing::ElementsAre;

class SceneObjectsTest : public ScriptPoolsFixture {
protected:
    SceneObjectsTest() {
        Run(R"(
            function create(name, priority, isPooled, parent)
                return SceneObjects.Create(name, name, isPooled or false, hear, LoadPriority[priority or "Normal"], parent)
            end)");
        Publish("tree", {{"tree"}});
        Publish("lamp", {{"lamp"}});
    }

    /// Loads the template, and keeps one reference to it.
    void Load(const std::string& name) {
        // The released request uses up id 1, so on fresh services the first request after Load
        // gets id 2. Being unpooled, it leaves no copy for later requests.
        Run("SceneObjects.Release(create('" + name + "'))");
        // Polls for five passes at most, and stops with the call that returns the template, as
        // that call takes the reference.
        for (int i = 0; i < 5 && !TemplatePools::Instance().TryGetOrLoadTemplate(name, name, LoadPriority::Normal, false); ++i)
            Pass();
        Pass();
        TakeHeard();
    }
};

TEST_F(SceneObjectsTest, AnObjectAppearsSomePassesAfterItsRequest) {
    EXPECT_EQ(Get("create('tree')"), "1");
    // An asset that is not in the manifest is refused at once with id 0 and no callback, so heard
    // stays empty.
    EXPECT_EQ(Get("create('nowhere')"), "0");
    EXPECT_EQ(Get("create('')"), "0");
    EXPECT_EQ(TakeHeard(), "");
    Pass(5, 0.01);
    EXPECT_EQ(TakeHeard(), "1");
    EXPECT_EQ(Get("objects[1].name"), "tree(Clone)");
    EXPECT_TRUE(Scene::Find("tree(Clone)"));
    EXPECT_EQ(Get("table.concat({select(2, SceneObjects.TryGetGoAbAssetName(objects[1]))}, '#')"), "tree#tree");
    EXPECT_EQ(log.Count("资源不在manifest中 nowhere, nowhere"), 1);

    Run("SceneObjects.Release(1)");
    Pass();
    EXPECT_FALSE(Scene::Find("tree(Clone)"));
    EXPECT_EQ(Get("SceneObjects.TryGetGoAbAssetName(objects[1])"), "false");
}

TEST_F(SceneObjectsTest, UrgentRequestsAreAnsweredInsideTheCall) {
    Load("tree");
    Run("id = create('tree', 'Sync'); early = heard[1]");
    EXPECT_EQ(Get("early == tostring(id)"), "true");
    EXPECT_EQ(
        Get("SceneObjects.TryGetOrCreateInId(StringPool.LuaStringToId('tree'), StringPool.LuaStringToId('tree'), false).name"),
        "tree(Clone)");
}

TEST_F(SceneObjectsTest, APassMakesAsManyAsItsBudgetsAllow) {
    Load("tree");
    struct Case {
        const char* what;
        std::vector<const char*> priorities;    // eleven requests for each
        int made;
        bool isLimited = true, isFullScreen = false;
    };
    // With 11 requests for each priority, one kind gets 2 copies and three kinds get 2 each, which
    // makes 6. High, UISprite, UIRawImage and Normal together stop at the common limit of 10.
    // Steal and Low make 2 between them, a screen in front of the scene lowers Normal to 1, and
    // without limits all 22 are made in one pass.
    const Case cases[] = {
        {"one kind of priority", {"Normal"}, 2},
        {"each kind for itself", {"Normal", "SceneActorNormal", "SceneActorLow"}, 6},
        {"ten in all", {"High", "UISprite", "UIRawImage", "Normal"}, 10},
        {"in the background", {"Steal", "Low"}, 2},
        {"behind a screen that hides the scene", {"Normal"}, 1, true, true},
        {"while the loading screen is open", {"Normal", "Steal"}, 22, false},
    };
    for (const Case& test : cases) {
        SceneObjects::isUseBudgetLimit = test.isLimited;
        WebGLGameEngineEvent::isInFullScreenView = test.isFullScreen;
        const int before = Probe::created;
        Run("ids = {}");
        for (const char* priority : test.priorities)
            Run("for i = 1, 11 do ids[#ids + 1] = create('tree', '" + std::string(priority) + "') end");
        Pass();
        EXPECT_EQ(Probe::created - before, test.made) << test.what;
        // This releases both the copies and the requests still in the queue, so that the next case
        // starts with none.
        Run("for _, id in ipairs(ids) do SceneObjects.Release(id) end");
        Pass();
        EXPECT_EQ(SceneObjects::GetGoCount() + SceneObjects::GetWaitCreatCount(), 0) << test.what;
    }
    // Urgent requests are never delayed, but they count.
    Run("for i = 1, 11 do create('tree', 'WxSync') end");
    EXPECT_EQ(SceneObjects::GetGoCount(), 11);
}

TEST_F(SceneObjectsTest, AReleasedObjectServesTheNextRequest) {
    Load("tree");
    Run(R"(
        first = create('tree', 'Sync', true)
        tree = objects[first]
        tree:SetActive(false))");
    // The copy goes back inactive and displaced. Its next user must get it enabled and at the
    // origin of the parent, as checked below.
    Scene::Find("tree(Clone)")->GetTransform().SetLocalPosition({1, 2, 3});
    Run("SceneObjects.Release(first)");
    EXPECT_EQ(SceneObjects::GetGoCountInPool(), 1);
    EXPECT_EQ(Probe::enabled, 0);
    // A second release of an id does nothing: its callback does not run, so gone is still nil at
    // the end.
    Run("SceneObjects.Release(first, function() gone = true end)");
    EXPECT_EQ(Get("SceneObjects.ReleaseInObj(tree)"), "false") << "it has already been released";

    SceneObject& place = SceneObject::Create("Place");
    state.SetGlobal("place", &place.GetTransform());
    Run("second = create('tree', 'Sync', true, place)");
    // The same object comes back under a new id, so whoever still holds the old id cannot release
    // it again.
    EXPECT_EQ(Get("objects[second] == tree and second ~= first"), "true");
    EXPECT_EQ(Probe::created, 1);
    EXPECT_EQ(Probe::enabled, 1);
    ASSERT_TRUE(place.Find("tree(Clone)"));
    EXPECT_EQ(place.Find("tree(Clone)")->GetTransform().GetLocalPosition(), Vector3(0.0f));
    EXPECT_EQ(SceneObjects::GetGoCountInPool(), 0);

    // The copy is not reused before its cleanup callback has run.
    Run(R"(
        cleaned = 0
        SceneObjects.Release(second, function(object) cleaned = cleaned + (object == tree and 1 or 100) end)
        third = create('tree', 'Sync', true))");
    EXPECT_EQ(Get("objects[third] ~= tree"), "true");
    Pass(3, 0.01);
    EXPECT_EQ(Get("cleaned"), "1");
    EXPECT_EQ(Get("gone"), "nil");
    EXPECT_EQ(Get("objects[create('tree', 'Sync', true)] == tree"), "true");

    // The pool keeps up to a hundred copies of a template.
    Run("ids = {} for i = 1, 105 do ids[i] = create('tree', 'Sync', true) end for _, id in ipairs(ids) do "
        "SceneObjects.Release(id) end");
    EXPECT_EQ(SceneObjects::GetGoCountInPool(), 100);
}

TEST_F(SceneObjectsTest, UrgentRequestsForPooledCopiesKeepTheirOrderAndBudget) {
    Load("tree");
    // Load took id 1, so these requests get 2 to 14 and the next eleven get 15 to 25.
    Run(R"(
        ids = {}
        for i = 1, 13 do ids[i] = create('tree', 'Sync', true) end
        for _, id in ipairs(ids) do SceneObjects.Release(id) end)");
    Pass();
    TakeHeard();
    // The limit holds for pooled copies too, so the eleventh request, id 25, has to wait.
    Run("for i = 1, 11 do create('tree', 'RenderSync', true) end");
    EXPECT_EQ(TakeHeard(), "15 16 17 18 19 20 21 22 23 24") << "ten per pass";
    SceneObjects::isUseBudgetLimit = false;
    // Without the limit id 26 could be answered at once, but 25 is ahead of it and goes first.
    Run("create('tree', 'RenderSync', true)");
    SceneObjects::isUseBudgetLimit = true;
    EXPECT_EQ(TakeHeard(), "25 26") << "requests keep their order";
    // ids still holds 2 to 14, whose copies have meanwhile gone to other requests. These calls
    // must not reach them, so the 11 + 1 = 12 reused copies stay enabled.
    Run("for _, id in ipairs(ids) do SceneObjects.Release(id) end");
    EXPECT_EQ(Probe::enabled, 12) << "the old ids are no longer valid";

    // One of the 13 copies is still pooled, and 27 is the next id. The copy is thus released
    // during its own activation, before the callback, and must return to the pool without an
    // answer.
    Probe::onEnabled = [] { SceneObjects::Release(27); };
    EXPECT_EQ(Get("create('tree', 'Sync', true)"), "27");
    EXPECT_EQ(TakeHeard(), "") << "it was released while it was enabled";
    EXPECT_EQ(SceneObjects::GetGoCountInPool(), 1);
    EXPECT_EQ(Probe::created, 13);
}

TEST_F(SceneObjectsTest, ATemplateLivesLongerWhenItsCopiesWereUsedAgain) {
    Load("tree");
    // Gives back the reference that Load took, so that it does not keep the template alive.
    TemplatePools::Instance().ReleaseTemplate("tree", "tree");
    for (int i = 0; i < 6; ++i) {
        Run("SceneObjects.Release(create('tree', 'Sync', true))");
        Pass(6);    // only one use in five seconds counts
    }
    UseMemory(600);    // just enough to unload expired assets
    while (SceneObjects::GetGoCount() > 0) Pass(1);
    int seconds = 0;
    for (; TemplatePools::Instance().GetTemplateCount() > 0 && seconds < 1000; ++seconds) Pass(1);
    EXPECT_NEAR(seconds, 320, 2) << "after a single use, it would stay for 180";
}

TEST_F(SceneObjectsTest, ACopyAboutToBeDestroyedIsNotReused) {
    Load("tree");
    // No pass runs between the request, the script and the next request, so the doomed object
    // still exists when that request arrives. The pool has to notice its state, whether it was
    // destroyed before or after the release.
    const std::pair<const char*, const char*> cases[] = {
        {"with its parent, before the release", "destroy(place) SceneObjects.Release(id)"},
        {"before the release", "destroy(tree) SceneObjects.Release(id)"},
        {"after the release", "SceneObjects.Release(id) destroy(tree)"},
    };
    state.SetGlobal("destroy", Callback<void(SceneObject*)>([](SceneObject* object) { Destroy(object); }));
    for (const auto& [what, script] : cases) {
        state.SetGlobal("place", &SceneObject::Create("Place"));
        Run("id = create('tree', 'Sync', true, place.transform) tree = objects[id]");
        Run(script);
        Run("id = create('tree', 'Sync', true)");
        Pass();
        EXPECT_EQ(Probe::enabled, 1) << what;
        EXPECT_EQ(SceneObjects::GetGoCount(), 1) << what;
        Run("SceneObjects.Release(id)");
    }
}

TEST_F(SceneObjectsTest, ACopyThatBecameARectangleIsUsedAgain) {
    Load("tree");
    // Adding a RectTransform replaces the object's Transform, so a copy remembered by its old
    // Transform would not be found again.
    Run(R"(
        local id = create('tree', 'Sync', true)
        tree = objects[id]
        tree:AddComponent("RectTransform")
        SceneObjects.Release(id))");
    EXPECT_EQ(Get("objects[create('tree', 'Sync', true)] == tree"), "true");
}

TEST_F(SceneObjectsTest, ComponentsLearnHowUrgentTheirAssetsAre) {
    Load("tree");
    EXPECT_EQ(Probe::templates, 1);
    // Components are told RenderSync for a Sync request, and the priority that was asked for in
    // the other two cases.
    const std::pair<const char*, LoadPriority> cases[] = {
        {"High", LoadPriority::High}, {"Sync", LoadPriority::RenderSync}, {"WxSync", LoadPriority::WxSync}};
    for (const auto& [asked, told] : cases) {
        for (int i = 0; i < 2; ++i) {    // a new copy, then a reused one
            Run("id = create('tree', '" + std::string(asked) + "', true)");
            Pass();
            EXPECT_EQ(Probe::priority, told) << asked;
            Probe::priority = {};
            Run("SceneObjects.Release(id)");
        }
    }
    StopServices();
    // One copy serves all six requests, because each is released before the next one is made.
    EXPECT_EQ(Probe::created, 1);
}

/// Records its calls. `isGiving` decides whether other requesters may reuse its copy.
class Requester final : public SceneObjects::IRequester {
public:
    explicit Requester(std::vector<std::string>& calls, bool isGiving) : calls(calls), isGiving(isGiving) {}
    void OnCreate(SceneObject&) override { calls.push_back("create"); }
    void OnGetInPool(IRequester* old) override { calls.push_back(old ? "get from another" : "get"); }
    bool IsCanGetInObjPool(IRequester*) override { return isGiving; }
    void Dispose() override { calls.push_back("dispose"); }

private:
    std::vector<std::string>& calls;
    bool isGiving;
};

TEST_F(SceneObjectsTest, ARequesterDecidesWhetherOthersMayReuseItsCopy) {
    Load("tree");
    std::vector<std::string> calls;
    const int name = StringPool::LuaStringToId("tree");
    // The first copy stays with its requester, which refuses, so the second request creates
    // another. That one is given to the third request, and after the handover one requester is
    // disposed.
    for (const bool isGiving : {false, true, true}) {
        const auto requester = std::make_shared<Requester>(calls, isGiving);
        SceneObjects::Release(SceneObjects::CreateInIdWithRequester(name, name, true, nullptr, LoadPriority::Sync, requester));
    }
    EXPECT_THAT(calls, ElementsAre("create", "create", "get from another", "dispose"));
}

TEST_F(SceneObjectsTest, AReleasedRequestIsNeverAnswered) {
    Publish("wall", {{"wall"}});
    // Release requests after a number of passes: while they are queued, being loaded, or waiting for their copy.
    for (int passes = 0; passes < 4; ++passes) {
        // Ids are consecutive, so id - 8 to id are these nine requests.
        Run("for i = 1, 9 do id = create('wall', 'Low') end");
        Pass(passes, 0.01);
        // Answers that came before the release are correct and are dropped.
        TakeHeard();
        const int made = Probe::created;
        Run("SceneObjects.Release(id); SceneObjects.Release(id)");
        Run("for i = 1, 8 do SceneObjects.Release(id - i) end");
        Pass(10, 0.01);
        EXPECT_EQ(TakeHeard(), "") << passes;
        EXPECT_EQ(Probe::created, made);
        EXPECT_EQ(SceneObjects::GetGoCount() + SceneObjects::GetWaitCreatCount(), 0) << passes;
    }
    // One callback releases all later requests, delayed or at once, and twice.
    Run(R"(
        local first
        local function releaseRest(id)
            heard[#heard + 1] = id - first
            for other = first, first + 5 do SceneObjects.Release(other, nil, other % 2 == 0) SceneObjects.Release(other, nil, true) end
        end
        for i = 0, 5 do
            local id = SceneObjects.Create("wall", "wall", true, releaseRest, LoadPriority.High)
            first = first or id
        end)");
    // The first callback writes 0, its distance from first, and then releases all six ids
    // including its own, so the other five must stay silent.
    Pass(10, 0.01);
    EXPECT_EQ(TakeHeard(), "0");
    EXPECT_EQ(SceneObjects::GetGoCount(), SceneObjects::GetGoCountInPool());
}

TEST_F(SceneObjectsTest, NothingIsCreatedForAParentThatIsGone) {
    Load("tree");
    SceneObject &figure = SceneObject::Create("Figure"), &window = SceneObject::Create("Window");
    state.SetGlobal("figure", &figure.GetTransform());
    state.SetGlobal("window", &window.GetTransform());
    // Leaves one copy in the pool and uses id 2, so the two requests below get 3 and 4.
    Run("SceneObjects.Release(create('tree', 'Sync', true))");
    TakeHeard();
    Run("create('tree', 'Normal', true, figure) create('tree', 'Normal', true, window)");
    DestroyNow(&figure);
    window.AddComponent<RectTransform>();    // replaces the transform that the request has named
    Pass(2, 0.01);
    // The request for the destroyed parent is answered with id 0 and no object, which hear marks
    // with "!". The other one follows its object to the new transform.
    EXPECT_EQ(TakeHeard(), "0! 4");
    EXPECT_EQ(SceneObjects::GetGoCount(), 1);
    EXPECT_TRUE(window.Find("tree(Clone)"));
    EXPECT_EQ(log.Count("加载失败"), 0);
}

TEST_F(SceneObjectsTest, ATemplateThatCannotBeLoadedIsLoggedOnce) {
    Publish("ruin", {{"ruin"}}, 1, {"nowhere"});
    Run("for _, priority in ipairs {'Low', 'Sync'} do create('ruin', priority) end");
    // The bundle is known but the asset is not. Such a request gets an id, here 3, and fails in
    // its callback, unlike one for an unknown bundle.
    Run("SceneObjects.Create('tree', 'ghost', true, hear, LoadPriority.Normal)");
    Pass(20, 0.01);
    EXPECT_EQ(TakeHeard(), "0! 0! 0!");
    EXPECT_EQ(log.Count("加载失败, ruin, ruin"), 1) << "once for all requests";
    EXPECT_EQ(Get("create('ruin')"), "4") << "it may be available later";
    Pass(20, 0.01);
    EXPECT_EQ(TakeHeard(), "0!");
}

TEST_F(SceneObjectsTest, AKeptObjectLivesLongerTheMoreItWasUsed) {
    struct Case {
        MemoryCapacity capacity;
        int megabytes;
        int uses;
        int seconds;
    };
    using enum MemoryCapacity;
    // At 1230 MB a twentieth of the time remains: 240 becomes 12 and 1200 becomes 60.
    const Case cases[] = {
        {Big, 0, 0, 240},    {Big, 0, 5, 360},  {Big, 0, 10, 600},  {Big, 0, 20, 1200},     // by the number of uses
        {Normal, 0, 0, 180}, {Low, 0, 0, 60},   {Low, 0, 5, 180},                           // by the device
        {Big, 630, 0, 168},  {Big, 830, 0, 48}, {Big, 1230, 0, 12}, {Big, 1230, 20, 60},    // by the memory state
    };
    for (const Case& test : cases) {
        StopServices();
        WebGLMemory::memoryCapacity = test.capacity;
        WebGLMemory::Initialize();
        UseMemory(0);
        StartServices();
        Load("tree");
        // The first round makes the copy and the others reuse it, so with 0 uses the loop still
        // runs once.
        for (int i = 0; i <= test.uses; ++i) {
            Run("SceneObjects.Release(create('tree', 'Sync', true))");
            Pass(5);
        }
        UseMemory(test.megabytes);
        // Five seconds have already passed since the last release.
        int seconds = 5;
        for (; SceneObjects::GetGoCount() > 0 && seconds < 2000; ++seconds) Pass(1);
        EXPECT_NEAR(seconds, test.seconds, 2) << test.megabytes << " MB, uses: " << test.uses;
    }
}

TEST_F(SceneObjectsTest, TheGameMayRestartInsideACallback) {
    Load("tree");
    const auto restart = [] {
        StopServices();
        StartServices();
    };
    state.SetGlobal("restart", Callback<void()>(restart));
    // Load took id 1 and the High requests take 2 to 6, so the first Sync request is 7 and is
    // answered inside the call. Its restart drops the High ones and starts the ids again: the
    // other four Sync requests get 1 to 4 and wait for the template. Later 1 is answered, and its
    // restart drops the rest. The "!" appears because the callback passes only the id to hear.
    Run(R"(
        for _, priority in ipairs {"High", "Sync"} do
            for i = 1, 5 do
                SceneObjects.Create("tree", "tree", true, function(id) hear(id) restart() end, LoadPriority[priority])
            end
        end)");
    Pass(10, 0.01);
    EXPECT_EQ(TakeHeard(), "7! 1!") << "each restart drops the later requests";
    Load("tree");
    Probe::onEnabled = restart;
    Run("create('tree', 'Sync')");
    // The restart happens between the making of the copy and its callback, so no answer may
    // follow.
    EXPECT_EQ(TakeHeard(), "");
    Probe::onEnabled = nullptr;
    Pass();
    EXPECT_EQ(Probe::enabled, 0) << "the unused copy is destroyed";
}

/// Makes thousands of requests of all kinds in random order. Some are released at once, later or inside callbacks, or their
/// objects are destroyed by other code.
TEST_F(SceneObjectsTest, NothingIsLeftOverWhenAllHasBeenReleased) {
    Publish("ruin", {{"ruin"}}, 1, {"nowhere"});
    Publish("shed", {{"shed"}}, 1, {"tree"});
    Pass();
    const int aliveBefore = Object::CountAlive();

    std::mt19937 random(1);
    const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    std::set<int> waiting, used;
    int answered = 0, failed = 0, released = 0;
    const auto release = [&](int id) {
        // A request that is released before its answer counts here; one already answered has left
        // waiting and was counted then.
        released += waiting.erase(id) > 0;
        used.erase(id);
        SceneObjects::Release(id, pick(2) ? nullptr : SceneObjects::CleanupCallback([](SceneObject*) {}), pick(2) == 0);
    };
    // The first three can be made. tree/ghost lacks the asset and ruin/ruin a needed bundle, so
    // these two fail.
    const std::pair<const char*, const char*> templates[] = {
        {"tree", "tree"}, {"lamp", "lamp"}, {"shed", "shed"}, {"tree", "ghost"}, {"ruin", "ruin"}};
    int requested = 0;
    std::function<void()> create = [&] {
        const auto& [bundle, asset] = templates[pick(5)];
        // Shared with the callback, which may run inside the request, before its id is returned,
        // or long after create has ended. 0 means that the id is not yet known, -1 that the answer
        // has come.
        const auto call = std::make_shared<int>(0);    // the id, once known
        const auto onDone = [&, call](int id, SceneObject* object) {
            EXPECT_EQ(id != 0, object != nullptr);
            ++(id ? answered : failed);
            // A failure reports id 0, so the id to remove comes from call. If the failure came
            // inside the request, this is still 0 and nothing is removed.
            const int own = id ? id : *call;
            waiting.erase(own);
            *call = -1;
            if (!id) return;
            used.insert(id);
            if (pick(4) == 0) release(id);
            // The limit bounds this recursion, as an urgent request can call back here at once.
            if (pick(8) == 0 && requested < 10000) create();
            if (pick(16) == 0 && !used.empty()) release(*used.begin());
        };
        ++requested;
        const int bundleId = StringPool::LuaStringToId(bundle), assetId = StringPool::LuaStringToId(asset);
        const auto request = pick(2) ? SceneObjects::CreateInId : SceneObjects::CreateAndAttachInId;
        const int id = request(bundleId, assetId, pick(2) == 0, onDone, static_cast<LoadPriority>(pick(18)), nullptr);
        ASSERT_GT(id, 0);
        // If the callback has already set -1, the request is over and must not be entered as
        // waiting.
        if (*call == 0) {
            *call = id;
            waiting.insert(id);
        }
    };
    while (requested < 10000) {
        create();
        if (pick(3) == 0 && !used.empty()) release(*std::next(used.begin(), pick(static_cast<int>(used.size()))));
        if (pick(5) == 0 && !waiting.empty()) release(*std::next(waiting.begin(), pick(static_cast<int>(waiting.size()))));
        if (pick(4) == 0) Pass(pick(20) == 0 ? 5 : 0.01);
    }
    for (int i = 0; i < 3000 && !waiting.empty(); ++i) Pass();
    EXPECT_TRUE(waiting.empty()) << waiting.size() << " requests were never answered";
    EXPECT_EQ(answered + failed + released, requested) << "each request ends exactly once";
    // Shows that the run has covered all three endings, each more than 500 times.
    EXPECT_GT(std::min({answered, failed, released}), 500);

    while (!used.empty()) release(*used.begin());
    // Memory is filled and 400 * 5 = 2000 seconds go by, so that unused copies and templates
    // expire before the counts are checked.
    UseMemory(900);
    Pass(400, 5);
    EXPECT_EQ(SceneObjects::GetGoCount() + SceneObjects::GetGoCountInPool() + SceneObjects::GetWaitCreatCount(), 0);
    EXPECT_EQ(TemplatePools::Instance().GetTemplateCount() + Probe::templates, 0);
    EXPECT_EQ(WebGLAssetPools::GetTotalPoolWaitDownloadCount() + WebGLAssetPools::GetTotalPoolWaitLoadCount(), 0);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
    EXPECT_EQ(Object::CountAlive(), aliveBefore);
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(SceneObjectsTest, NothingIsLeftOverAfterRandomCallsOfScripts) {
    Pass();
    const int aliveBefore = Object::CountAlive();
    // release picks open ids at random. It tries a third of those with an object by the object,
    // and falls back to the id if that is refused. step makes ten requests, about three in four of
    // them pooled, and while more than 50 are open it releases 0 to 2 after each request.
    Run(R"(
        math.randomseed(1)
        local priorities = {"Steal", "Low", "Normal", "High", "RenderSync", "UIRenderSync", "Sync", "WxSync"}
        local open = {}
        function release(count)
            for i = 1, math.min(count, #open) do
                local id = table.remove(open, math.random(#open))
                if not (objects[id] and math.random(3) == 1 and SceneObjects.ReleaseInObj(objects[id])) then
                    SceneObjects.Release(id, math.random(8) == 1 and function() end or nil, math.random(2) == 1)
                end
                objects[id] = nil
            end
        end
        function step()
            for i = 1, 10 do
                open[#open + 1] = create(math.random(2) == 1 and "tree" or "lamp", priorities[math.random(8)], math.random(4) > 1)
                release(#open > 50 and math.random(0, 2) or 0)
            end
        end)");
    for (int i = 0; i < 1000; ++i) {
        Run("step()");
        Pass(0.1);
    }
    EXPECT_GT(std::stoi(Get("#heard")), Probe::created + 1000) << "many copies must be reused";
    // The count is capped at the number of open ids, so this releases them all.
    Run("release(10000)");
    UseMemory(900);
    Pass(400, 5);
    EXPECT_EQ(SceneObjects::GetGoCount() + SceneObjects::GetGoCountInPool() + SceneObjects::GetWaitCreatCount(), 0);
    EXPECT_EQ(TemplatePools::Instance().GetTemplateCount() + WebGLBundleCache::totalAbCount + Probe::enabled, 0);
    EXPECT_EQ(Object::CountAlive(), aliveBefore);
    EXPECT_EQ(log.Count("BigBug"), 0);
}

}    // namespace
}    // namespace client
