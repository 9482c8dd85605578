#include "core/lua/ClientUtil.h"

#include <gtest/gtest.h>

#include <atomic>

#include "core/DescribeCore.h"
#include "core/lua/LuaConsole.h"
#include "core/util/MD5.h"
#include "core/util/StringUtil.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/lua/Integers.h"
#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "script/StandardCallbacks.h"
#include "support/CapturedLog.h"
#include "support/LoopbackServer.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

// Two pixels wide, three high.
constexpr const char* tinyPicture =
    "iVBORw0KGgoAAAANSUhEUgAAAAIAAAADCAIAAAA2iEnWAAAAEElEQVR42mP4z8AARAwoFABE0AX7TM5xDwAAAABJRU5ErkJggg==";

class ClientUtilTest : public testing::Test {
protected:
    void SetUp() override {
        DescribeObjects();
        DescribePhysics();
        DescribeGraphics();
        DescribeCore();
        DescribeStandardCallbacks();
        SceneObject& root = SceneObject::Create("root");
        ClientUtil::requestOwner = &root.GetTransform();
    }
    void TearDown() override {
        Scene::Clear();
        Web::Stop();
    }
    static void RunFrame() {
        MainThread::RunPosted();
        Clock::BeginFrame();
        FrameCalls::RunRoutines();
    }
    CapturedLog log;
};

TEST_F(ClientUtilTest, ARequestEndsInOneCallWithTheAnswerOrTheFailure) {
    const LoopbackServer server([](const Exchange& exchange) {
        if (exchange.target == "/silent") return true;
        exchange.Answer(exchange.target == "/missing" ? 404 : 200,
                        exchange.target == "/empty" ? "" : exchange.method + exchange.body);
        return true;
    });
    std::vector<std::string> answers;
    const auto note = [&](bool ok, const std::string& text) { answers.push_back((ok ? "ok " : "failed ") + text); };
    const auto next = [&] {
        answers.clear();
        EXPECT_TRUE(WaitUntil([&] { return !answers.empty() && Web::CountOpen() == 0; }, RunFrame));
        EXPECT_EQ(answers.size(), 1u);
        return answers.empty() ? "" : answers.front();
    };
    ClientUtil::RequestGet(server.Url(), note, 0);
    EXPECT_EQ(next(), "ok GET");
    ClientUtil::RequestGet(server.Url("/empty"), note, 0);
    EXPECT_EQ(next(), "ok ");
    ClientUtil::RequestPost(server.Url(), "a b&c\t", note, 5);
    EXPECT_EQ(next(), "ok POSTa+b%26c%09");
    ClientUtil::RequestPostForm(server.Url(), {{"file", "what happened", "log.txt", "application/txt"}}, note, 120);
    EXPECT_NE(next().find("filename=\"log.txt\"\r\nContent-Type: application/txt\r\n\r\nwhat happened"), std::string::npos);
    ClientUtil::RequestGet(server.Url("/missing"), note, 0);
    EXPECT_EQ(next(), "failed The server answered with status 404");
    ClientUtil::RequestGet(server.Url("/silent"), note, 1);
    EXPECT_EQ(next().substr(0, 7), "failed ");

    // Destroying the root ends its requests, and without a root a request fails.
    answers.clear();
    ClientUtil::RequestGet(server.Url(), note, 0);
    Scene::Clear();
    EXPECT_EQ(Web::CountOpen(), 0);
    ClientUtil::RequestGet(server.Url(), note, 0);
    EXPECT_TRUE(answers.empty()) << "answered inside the call";
    EXPECT_EQ(next(), "failed The client is restarting");
}

TEST_F(ClientUtilTest, TheLastReportIsSentAlthoughTheRootIsGone) {
    std::atomic<bool> hasArrived = false;
    const LoopbackServer server([&](const Exchange& exchange) {
        hasArrived = exchange.body == "done";
        exchange.Answer(200, "");
        return true;
    });
    ClientUtil::RequestPost(server.Url(), "done", {}, 0);
    Scene::Clear();
    EXPECT_TRUE(WaitUntil([] { return Web::CountOpen() == 0; }, RunFrame));
    EXPECT_TRUE(hasArrived);
}

TEST_F(ClientUtilTest, CachedValuesOutliveTheScriptState) {
    const auto run = [](const char* script) {
        lua::ScriptReader files;
        lua::State state(files);
        lua::Modules modules(state);
        modules.AddClass<ClientUtil>();
        for (const TypeInfo* type : {&TypeOf<Vector3>(), &TypeOf<Color>(), &TypeOf<Rectangle>(), &TypeOf<lua::Int64>()})
            modules.AddClass(*type);
        modules.AddEnum<FogMode>();
        state.SetGlobal("root", Scene::Find("root"));
        state.Run(script, "test");
    };
    run(R"(
        local cache = ClientUtil.CacheData
        cache('number', 1.5) cache('text', 'a') cache('text', 'b') cache('flag', false) cache('object', root)
        local list = {1}
        cache('table', list)
        local place = Vector3(1, 2, 3)
        cache('place', place) cache('paint', Color(1, 0, 0.5, 1)) cache('area', Rectangle(1, 2, 3, 4))
        cache('id', LuaInt64('9007199254740993')) cache('fog', FogMode.Linear)
        place.x = 5
        assert(ClientUtil.GetCacheData('place').x == 5, 'the same vector as long as these scripts run')
        assert(ClientUtil.GetCacheData('table') == list and ClientUtil.GetCacheData('never') == nil)
    )");
    run(R"(
        local get = ClientUtil.GetCacheData
        assert(get('number') == 1.5 and get('text') == 'b' and get('flag') == false and get('object') == root)
        assert(get('table') == nil)
        assert(get('place') == Vector3(1, 2, 3) and get('paint') == Color(1, 0, 0.5, 1) and get('area') == Rectangle(1, 2, 3, 4))
        assert(get('id') == LuaInt64('9007199254740993') and get('fog') == FogMode.Linear)
        ClientUtil.Download('http://a', '', function() error('never') end, 1)
        assert(ClientUtil.Upload('http://a', '', nil, 1) == false)
    )");
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{"[Util3D]Download不支持, http://a", "[Util3D]Upload不支持, http://a"}));
}

TEST_F(ClientUtilTest, APictureComesFromItsText) {
    for (const std::string head : {"", "data:image/png;base64,", "data:image/jpeg;base64,"}) {
        const Ref<Texture> texture = ClientUtil::Base64StringToTexture(head + tinyPicture, 8, 8);
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->GetWidth() * 10 + texture->GetHeight(), 23);
    }
    // A picture of 3 x 2 pixels without alpha. Its bytes count up from 1 in the top row and from 11 in the bottom row.
    const Ref<Texture> counted = ClientUtil::Base64StringToTexture(
        "iVBORw0KGgoAAAANSUhEUgAAAAMAAAACCAIAAAASFvFNAAAAHElEQVR4nGNgZGJmYWVj5+Bk4Obh5eMXEBQSBgAE4gC1TbC5lQAAAABJRU5ErkJggg==", 8,
        8);
    std::vector<int> bytes;
    for (const std::byte byte : std::as_bytes(counted->GetPixels())) bytes.push_back(static_cast<int>(byte));
    EXPECT_EQ(bytes, (std::vector{11, 12, 13, 255, 14, 15, 16, 255, 17, 18, 19, 255, 1, 2, 3, 255, 4, 5, 6, 255, 7, 8, 9, 255}));
    EXPECT_EQ(ClientUtil::Base64StringToTexture("aGVsbG8=", 8, 4)->GetWidth(), 8) << "no picture, but a texture";
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_FALSE(ClientUtil::Base64StringToTexture("?!", 8, 8));
    EXPECT_FALSE(ClientUtil::Base64StringToTexture(tinyPicture, -1, 1 << 30));
    EXPECT_EQ(log.Lines().size(), 2u);
}

TEST_F(ClientUtilTest, TheFloorIsFoundBelowThePoint) {
    SceneObject::Create("floor").AddComponent<BoxCollider>()->size = {4, 2, 4};
    EXPECT_NEAR(ClientUtil::GetFloorY({1, 5, 1}, 20).y, 1, 1e-4);
    EXPECT_EQ(ClientUtil::GetFloorY({1, 5, 1}, 4), Vector3()) << "the ray ends at 3";
    EXPECT_EQ(ClientUtil::GetFloorY({9, 5, 1}, 20), Vector3());
}

TEST(Digest, GivesTheMd5OfTextsAndFiles) {
    EXPECT_EQ(MD52::GetMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(MD5::GetMD5FromString("abc"), 0x98500190u);
    const Path file = Path(testing::TempDir()) / "digest.txt";
    ASSERT_TRUE(WriteFile(file, "abc"));
    EXPECT_EQ(MD5::GetMD5FromFile(file.string()), 0x98500190u);
    std::filesystem::remove(file);
    try {
        MD5::GetMD5FromFile(file.string());
        FAIL();
    } catch (const std::exception& exception) {
        EXPECT_EQ(std::string(exception.what()).substr(0, 19), "GetMD5FromFile fail");
    }
    EXPECT_EQ(StringUtil::GetCharacterCount("a中😀"), 4);
    EXPECT_EQ(StringUtil::ToBase64Str("中"), "5Lit");
}

TEST(Console, KeepsTheNewestCommands) {
    LuaConsole::SendLuaCmdToClient("first");
    EXPECT_EQ(LuaConsole::szContent, "Lua\nfirst");
    for (int i = 0; i < 100000; ++i) LuaConsole::SendLuaCmdToClient("command");
    EXPECT_LE(LuaConsole::szContent.size(), 64u * 1024);
    EXPECT_TRUE(LuaConsole::szContent.ends_with("\ncommand"));
    LuaConsole::szContent = "Lua";
}

}    // namespace
}    // namespace client
