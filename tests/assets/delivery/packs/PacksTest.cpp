/*
 * Builds packs byte by byte and checks what the readers of configuration, bundle and script packs
 * make of them, whether good, damaged or hostile to simple size checks. A pack is a 12-byte head
 * and a body, which may be compressed. Reading a configuration fills static tables that later
 * lookups depend on, so tests that need `lzmas/game` to be known read one first. The readers get
 * the download as a shared buffer, and `usingBufferSize` shows whether buffers have been given
 * back. The last test feeds randomly changed packs to the same readers.
 */
#include <random>

#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/packs/WebGLLuaLzmaBundles.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/util/MD5.h"
#include "engine/base/Clock.h"
#include "support/DeliveryFixture.h"
#include "support/PackWriter.h"
#include "support/Rounds.h"

namespace client {
namespace {

using namespace packs;
using testing::ElementsAre;
using DestroyType = WebGLSharedBuffers::DestroyType;

// Wraps the three readers with fixed names and versions. The last argument of each is the name of
// the file on the disk, such as `lzmas/game_77`, which some tests create to see whether a bad pack
// removes it.
class PacksTest : public DeliveryFixture {
protected:
    static SharedBufferRef Download(std::string pack) { return WebGLSharedBuffers::Wrap(std::move(pack), "Test"); }
    static bool ReadConfiguration(const std::string& pack) {
        return WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "7", Download(pack), "lzmas/initcfg_brotli_7");
    }
    static bool ReadBundles(const std::string& pack) {
        return WebGLLzmaBundles::ReadLzmaAndLoadAB("lzmas/game", "77", Download(pack), "lzmas/game_77");
    }
    // With `isFixedSize` the buffer fits the content and can shrink while scripts are read.
    // Without it, a small pack takes a buffer of 1 MiB until `ReleaseLoadedBuffer` is called.
    static std::shared_ptr<LuaLzmaBundle> ReadScripts(const std::string& pack, bool isFixedSize = true) {
        return WebGLLuaLzmaBundles::ReadLzma("lzmas/lua_game_brotli", "9", Download(pack), "lzmas/lua_game_brotli_9", isFixedSize,
                                             true);
    }
    /// A small table in every section.
    std::vector<std::string> MakeSections() {
        const auto pair = [](const char* a, const char* b) { return Text16(a) + Text16(b); };
        std::vector<std::string> sections(14);
        // A record holds name, MD5, size, number of assets, number of dependencies and then the
        // dependencies as texts. "ui/bag" comes twice, with "aaaa" and "cccc", to show that the
        // first record wins.
        sections[1] = Int32(3) + texts.Id("ui/bag") + texts.Id("aaaa") + Int32(5000) + Int32(4) + Int32(0) +    //
                      texts.Id("actor") + texts.Id("bbbb") + Int32(3 * 1024 * 1024 - 1) + Int32(1) + Int32(2) + Text16("ui/bag") +
                      Text16("fx") + texts.Id("ui/bag") + texts.Id("cccc") + Int32(1) + Int32(1) + Int32(0);
        // The last number, 2 MiB, is the one that the test expects as buffer size for unpacked
        // scripts.
        sections[2] =
            Int32(1) + texts.Id("lzmas/lua_game_brotli") + texts.Id("dddd") + Int32(70) + Int32(2) + Int32(2 * 1024 * 1024);
        // Each pack has a name, an MD5, a size and the bundles inside. `lzmas/later` has size 0,
        // so "actor" must be loaded by itself although this pack lists it.
        sections[3] = Int32(2) + Text16("lzmas/game") + Text16("77") + Int32(900) + Int32(2) + Text16("ui/bag") +
                      Text16("sky") +    //
                      Text16("lzmas/later") + Text16("78") + Int32(0) + Int32(1) + Text16("actor");
        // Entries of GUID, bundle and asset. "guid-b" appears twice, and a lookup has to give the
        // first, "actor" with "hero".
        sections[4] = Int32(3) + texts.Id("guid-b") + texts.Id("actor") + texts.Id("hero") +    //
                      texts.Id("guid-a") + texts.Id("ui/bag") + texts.Id("icon") +              //
                      texts.Id("guid-b") + texts.Id("ui/bag") + texts.Id("never seen");
        const auto download = [&](const char* bundle, int level) { return texts.Id(bundle) + Int32(level); };
        // Two counts come first, and their sum is the number of entries: 2 + 1 = 3. The preload
        // sections below are laid out in the same way.
        sections[5] = sections[6] = Int32(2) + Int32(1) + download("actor", 1) + download("ui/bag", 5) + download("actor", 2);
        const std::string preload = texts.Id("actor") + texts.Id("hero") + Int16(4) + Int16(3) + Int16(-1) + Int16(1);
        sections[9] = sections[10] = Int32(2) + Int32(1) + preload + preload + preload;
        // The marker pair divides the names: those before it apply normally, those after it only
        // while `isOpenProfile` is set. "Jump" is there twice, and the first new name, "a1",
        // counts.
        sections[7] =
            pair("Jump", "a1") + pair("Jump", "a2") + pair("----openprofile----", "----openprofile----") + pair("Walk", "p1");
        sections[11] = Int32(1) + Text16("lzmas/uilod") + Text16("79") + Int32(50) + Int32(1) + Text16("lod/bag");
        std::string materials = Int32(8);
        for (int table = 0; table < 8; ++table) materials += Int32(0) + Int32(4);    // all tables are empty
        sections[12] = materials + Int32(0);
        // Must come last, because `texts` gathers the strings while the other sections are built.
        // An earlier copy would lack those that were added later.
        sections[0] = texts.Section();
        return sections;
    }

    // Gives out ids in the order in which texts are first seen, and the same id again for a known
    // text. Tests can therefore ask it for an id after the pack is built.
    Texts texts;
};

TEST_F(PacksTest, OnlyAPlausibleHeadIsAccepted) {
    struct Case {
        const char* what;
        std::string pack;
        bool isHeader, isPack;
    };
    // The head holds the size of the whole file, a flag that is 0 or 1, and the length of the
    // unpacked body. The header check looks at these values alone; the pack check also compares
    // the first with the real size. With 13 stated and 12 bytes present, the header passes and the
    // pack does not. The two cases near 100 MiB show that the limit applies to the unpacked
    // length, since their files have only 12 bytes.
    const Case cases[] = {
        {"eleven bytes", std::string(11, '\0'), false, false},
        {"nothing but a head", Int32(12) + Int32(0) + Int32(0), true, true},
        {"one byte too few", Int32(13) + Int32(0) + Int32(1), true, false},
        {"unknown flag", Int32(12) + Int32(2) + Int32(0), false, false},
        {"just below 100 MiB", Int32(12) + Int32(1) + Int32(104857599), true, true},
        {"100 MiB", Int32(12) + Int32(1) + Int32(104857600), false, false},
        {"negative", Int32(12) + Int32(1) + Int32(-1), false, false},
    };
    for (const Case& test : cases) {
        MemoryStreamUtility::LzmaHeader header;
        EXPECT_EQ(MemoryStreamUtility::TryReadLzmaHeader(test.pack, header), test.isHeader) << test.what;
        EXPECT_EQ(MemoryStreamUtility::CheckVaildLzmaBytes(test.pack), test.isPack) << test.what;
    }
}

TEST_F(PacksTest, TheConfigurationPackFillsAllTables) {
    ASSERT_TRUE(ReadConfiguration(Compressed(ConfigurationBody(MakeSections()))));

    // The first record of each bundle counts. A bundle in a pack is loaded from it until the pack has been read.
    WebGLAssetBundleManifest::DownloadInfo info;
    ASSERT_TRUE(WebGLAssetBundleManifest::TryGetInfo("ui/bag", info));
    // Name, MD5 and size joined together: "lzmas/game", "77" and 900, all taken from the pack and
    // not from the bundle's own record.
    EXPECT_EQ(info.lzmaName + info.md5 + std::to_string(info.size), "lzmas/game77900");
    // Marks the pack as used up, so the bundle's own record applies from here on: "aaaa" with
    // 5000. The duplicate record would have given "cccc1".
    WebGLLzmaBundles::InvalidLzmaItem("lzmas/game");
    ASSERT_TRUE(WebGLAssetBundleManifest::TryGetInfo("ui/bag", info));
    EXPECT_EQ(info.lzmaName + info.md5 + std::to_string(info.size), "aaaa5000");
    ASSERT_TRUE(WebGLAssetBundleManifest::TryGetInfo("actor", info));
    EXPECT_EQ(info.lzmaName, "") << "its pack is empty";
    EXPECT_FALSE(WebGLAssetBundleManifest::TryGetInfo("lod/bag", info));
    EXPECT_THAT(WebGLAssetBundleManifest::GetABDepList("actor"), ElementsAre("ui/bag", "fx"));
    EXPECT_EQ(WebGLAssetBundleManifest::GetABAssetCount("ui/bag"), 4);
    // The largest of the three bundle sizes 5000, 3145727 and 1.
    EXPECT_EQ(WebGLSharedBuffers::GetBufferSize(BufferSizeType::AssetBundle), 3 * 1024 * 1024 - 1);
    EXPECT_EQ(WebGLSharedBuffers::GetBufferSize(BufferSizeType::LuaDecompressBr), 2 * 1024 * 1024);
    ASSERT_EQ(WebGLAssetBundleManifest::luaAbList.size(), 1u);
    EXPECT_EQ(WebGLAssetBundleManifest::luaAbList[0].md5, "dddd");

    WebGLUpdateUrl::SetAssetVersion("2024");
    EXPECT_EQ(WebGLLzmaBundles::GetLzmaMd5("lzmas/uilod"), "79");
    // This pack is not in the configuration, so the asset version takes the place of its MD5.
    EXPECT_EQ(WebGLLzmaBundles::GetLzmaMd5("lzmas/initres_brotli"), "2024");
    EXPECT_EQ(WebGLLzmaBundles::GetFirstABName("lzmas/uilod"), "lod/bag");
    EXPECT_TRUE(WebGLLzmaBundles::IsValid("lzmas/uilod"));
    EXPECT_FALSE(WebGLLzmaBundles::IsValid("lzmas/later"));

    std::string bundle, asset;
    // Takes the lowest byte of the encoded id, which is the whole id only while there are fewer
    // than 256 texts.
    const auto idOf = [&](const char* text) { return static_cast<unsigned char>(texts.Id(text)[0]); };
    EXPECT_TRUE(WebGLDatabase::GuidToPath(idOf("guid-b"), bundle, asset));
    EXPECT_EQ(bundle + ":" + asset, "actor:hero");
    static int unknown = 1000000;    // another one in each run, as it is logged once in the process
    ++unknown;
    // Both lookups must fail, but only the first may write to the log. They also have to empty the
    // two outputs, which still hold "actor" and "hero" from the lookup above.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(WebGLDatabase::GuidToPath(unknown, bundle, asset));
    EXPECT_EQ(bundle + asset, "");
    EXPECT_EQ(log.Count("GuidToPath 失败，database找不到对应的guid"), 1);

    EXPECT_EQ(WebGLLuaConfuse::TryGetNewName("Jump"), "a1");
    EXPECT_EQ(WebGLLuaConfuse::TryGetNewName("Walk"), "Walk");
    WebGLLuaConfuse::isOpenProfile = true;
    // With the profile open, only names after the marker are replaced: "Jump" stays and "Walk"
    // becomes "p1", which joins to "Jumpp1".
    EXPECT_EQ(WebGLLuaConfuse::TryGetNewName("Jump") + WebGLLuaConfuse::TryGetNewName("Walk"), "Jumpp1");
    WebGLLuaConfuse::isOpenProfile = false;
    // The four bytes taken off are the number of texts at the start of the section. Anything above
    // that would be a buffer that was not given back.
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, static_cast<std::int64_t>(texts.Section().size()) - 4)
        << "only the string table stays";
}

TEST_F(PacksTest, ABrokenConfigurationPackIsReportedAndDroppedFromTheDisk) {
    const std::vector<std::string> good = MakeSections();
    // Starts from the good sections each time, so a case has only the one fault that it names.
    const auto with = [&](std::size_t place, const std::string& section) {
        std::vector<std::string> sections = good;
        sections[place] = section;
        return Compressed(ConfigurationBody(sections));
    };
    const std::string whole = Compressed(ConfigurationBody(good));
    std::string shortBody = whole;
    // Byte 8 is the lowest byte of the third number in the head, the unpacked length.
    shortBody[8] += 1;    // the header states a longer body
    // The large and negative counts must be refused before they are used to reserve memory or to
    // move the reading position. In the last case the two counts add up to 0, so a check of the
    // sum alone would let them through. "No Brotli" fails because this kind of pack has to be
    // compressed, unlike a bundle pack.
    const std::pair<const char*, std::string> cases[] = {
        {"cut off", whole.substr(0, whole.size() - 1)},
        {"longer body promised", shortBody},
        {"no Brotli", Plain(ConfigurationBody(good))},
        {"no sections", Compressed(Int32(0))},
        {"a million sections", Compressed(Int32(1000000) + "few bytes")},
        {"texts outside of their table", with(0, Int32(1) + Int32(99))},
        {"more texts than bytes", with(0, Int32(1 << 30))},
        {"half a bundle", with(1, good[1].substr(0, good[1].size() - 2))},
        {"negative number of dependencies", with(1, Int32(1) + Int32(0) + Int32(0) + Int32(0) + Int32(0) + Int32(-1))},
        {"name with a negative length", with(3, Int32(1) + Int16(-1) + "abcdefghijklmnop")},
        {"half an asset", with(4, good[4] + "x")},
        {"half a name", with(7, good[7] + Int16(3) + "ab")},
        {"a billion packs", with(11, Int32(1 << 30))},
        {"many entries and a negative number more", with(9, Int32(0x7FFFFFFF) + Int32(-0x7FFFFFFF))},
    };
    for (const auto& [what, pack] : cases) {
        // Written anew for each case, as the reader is expected to have deleted it in the case
        // before.
        WriteFile(data / "lzmas/initcfg_brotli_7", pack);
        WebGLLoadCache::Initialize();
        log.Clear();
        EXPECT_FALSE(ReadConfiguration(pack)) << what;
        EXPECT_EQ(log.Count("[WebGLInitCfgLzmaBundle] ReadLzma Fail"), 1) << what;
        EXPECT_FALSE(std::filesystem::exists(data / "lzmas/initcfg_brotli_7")) << what;
    }
    // After all these failures, no more than one string table may still be held.
    EXPECT_LE(WebGLSharedBuffers::usingBufferSize, static_cast<std::int64_t>(good[0].size()));
}

TEST_F(PacksTest, AGoodConfigurationReplacesAllOfABrokenOne) {
    const std::vector<std::string> good = MakeSections();
    std::vector<std::string> broken = good;
    // This section is intact and can be read before the damage in section 4 is met. As the first
    // record of a bundle wins, a leftover "wrong" would hide the "77" of the good pack.
    broken[3] = Int32(1) + Text16("lzmas/game") + Text16("wrong") + Int32(900) + Int32(1) + Text16("ui/bag");
    broken[4] += "x";
    ASSERT_FALSE(ReadConfiguration(Compressed(ConfigurationBody(broken))));
    ASSERT_TRUE(ReadConfiguration(Compressed(ConfigurationBody(good))));
    WebGLAssetBundleManifest::DownloadInfo info;
    WebGLAssetBundleManifest::TryGetInfo("ui/bag", info);
    EXPECT_EQ(info.md5, "77");
}

TEST_F(PacksTest, AnOlderConfigurationPackIsReadAsFarAsItGoes) {
    std::vector<std::string> sections = MakeSections();
    // Keeps sections 0 to 3. The missing ones cause a message with the number found, but no
    // failure, and the bundle table from section 1 is usable.
    sections.resize(4);
    EXPECT_TRUE(ReadConfiguration(Compressed(ConfigurationBody(sections))));
    EXPECT_EQ(log.Count("headCount数量不对，4"), 1);
    EXPECT_TRUE(WebGLAssetBundleManifest::IsExists("actor"));
}

TEST_F(PacksTest, TextsAreFoundByIdAndScriptsHandOverTheirOwn) {
    for (const char* text : {"first", "", "最后"}) texts.Id(text);
    ASSERT_TRUE(StringPool::ReadDataInBuffer(texts.Section()));
    // The ids are 0, 1 and 2 in the order of the list, and the empty text has an id of its own.
    // Ids outside this range, -1 and 3, give an empty text.
    EXPECT_EQ(StringPool::GetString(0) + "|" + StringPool::GetString(1) + "|" + StringPool::GetString(2), "first||最后");
    EXPECT_EQ(StringPool::GetString(-1) + StringPool::GetString(3), "");

    EXPECT_EQ(StringPool::LuaStringToId(""), -1);
    // Script texts have their own ids, which run from 0 to 1999 and then start again. "again"
    // therefore replaces "0" at id 0, while id 1 still gives "1" and id 2000 gives nothing.
    for (int i = 0; i < 2000; ++i) EXPECT_EQ(StringPool::LuaStringToId(std::to_string(i)), i);
    EXPECT_EQ(StringPool::LuaStringToId("again"), 0);
    EXPECT_EQ(StringPool::IdToLuaString(0) + StringPool::IdToLuaString(1) + StringPool::IdToLuaString(2000), "again1");

    WebGLStringPoolSetting* setting = ObjectFactory::New<WebGLStringPoolSetting>();
    setting->strings = {"a", "bc"};
    // The strings of the setting replace those read from the buffer: id 0 was "first" and is now
    // "a".
    StringPool::ReadDataInSo(*setting);
    EXPECT_EQ(StringPool::GetString(0) + StringPool::GetString(1), "abc");
    DestroyNow(setting);
}

TEST_F(PacksTest, ABundlePackLeavesItsBundlesInTheCacheForFiveMinutes) {
    // Makes `lzmas/game` a known, valid pack, so that the check below can see it become invalid
    // once it has been read.
    ASSERT_TRUE(ReadConfiguration(Compressed(ConfigurationBody(MakeSections()))));
    const std::string body = BundlePackBody({{"ui/bag", MakeBundle("ui/bag")}, {"sky", MakeBundle("sky")}});
    ASSERT_TRUE(ReadBundles(Compressed(body)));
    EXPECT_FALSE(WebGLLzmaBundles::IsValid("lzmas/game"));
    // `GetAssetBundle` counts as a use and keeps "sky" loaded beyond the five minutes. "ui/bag" is
    // only looked at with `PeekAssetBundle`, which does not.
    ASSERT_TRUE(WebGLBundleCache::GetAssetBundle("sky"));
    EXPECT_EQ(WebGLBundleCache::PeekAssetBundle("sky")->name, "sky");
    // This reference does not keep the bundle alive. It turns false when the cache unloads the
    // bundle, which is what the checks below rely on.
    const Ref<AssetBundle> first = WebGLBundleCache::PeekAssetBundle("ui/bag");
    ASSERT_TRUE(ReadBundles(Plain(body))) << "a pack need not be compressed";
    EXPECT_EQ(WebGLBundleCache::PeekAssetBundle("ui/bag"), first) << "must not be loaded twice";

    // 299 seconds are just under the limit of 300, and two more make 301, so the next update may
    // unload the bundle.
    NextFrame(299);
    WebGLBundleCache::Update();
    EXPECT_TRUE(first);
    NextFrame(2);
    WebGLBundleCache::Update();
    EXPECT_FALSE(first);
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("sky")) << "it is still in use";

    // The first body is too short for the size of its table, and the second promises a table of 5
    // bytes but has 3. In the third the table is complete, 4 + 4 + 4 = 12 bytes, but its entry
    // claims 7 bytes of content where none follow.
    for (const std::string& broken :
         {Compressed("xx"), Compressed(Int32(5) + "abc"), Compressed(Int32(12) + Text16("ab") + Int32(0) + Int32(7))})
        EXPECT_FALSE(ReadBundles(broken));
}

TEST_F(PacksTest, OneBrokenBundleMakesABadPack) {
    ASSERT_TRUE(ReadConfiguration(Compressed(ConfigurationBody(MakeSections()))));
    WebGLLoadCache::Initialize();
    const std::string pack = Compressed(BundlePackBody({{"ui/bag", "no bundle"}, {"sky", MakeBundle("sky")}}));
    // Taken after the configuration was read, so its string table is part of the starting value.
    const std::int64_t borrowed = WebGLSharedBuffers::usingBufferSize;
    for (const bool isAsync : {false, true}) {
        WriteFile(data / "lzmas/game_77", pack);
        if (isAsync) {
            int calls = 0;
            // The asynchronous reader accepts the pack, because the bad bundle is only noticed
            // when `Update` loads it. One update is enough for two bundles, as up to three are
            // loaded in a frame.
            ASSERT_TRUE(
                WebGLLzmaBundles::AsyncReadLzmaAndLoadAB("lzmas/game", "77", Download(pack), "lzmas/game_77", [&] { ++calls; }));
            WebGLLzmaBundles::Update();
            EXPECT_EQ(calls, 1) << "the callback is always called";
        } else {
            EXPECT_FALSE(ReadBundles(pack));
        }
        // Deleting the file and keeping the pack valid belong together: a file left on the disk
        // would be read again and fail again.
        EXPECT_FALSE(std::filesystem::exists(data / "lzmas/game_77"));
        EXPECT_TRUE(WebGLLzmaBundles::IsValid("lzmas/game")) << "the next request downloads it again";
        EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, borrowed);
    }
}

TEST_F(PacksTest, AnAsynchronousPackLoadsThreeBundlesAFrame) {
    Files files;
    for (int i = 0; i < 7; ++i) files.emplace_back(std::to_string(i), MakeBundle(std::to_string(i)));
    const std::string pack = Compressed(BundlePackBody(files));
    // The callback holds a reference to the counter, so the counters must outlive all updates that
    // may still call it.
    const auto read = [&](int& calls) {
        return WebGLLzmaBundles::AsyncReadLzmaAndLoadAB("lzmas/lod", "1", Download(pack), "lzmas/lod_1", [&calls] { ++calls; });
    };
    int calls = 0, callsForCached = 0, callsAfterStop = 0;
    ASSERT_TRUE(read(calls));
    ASSERT_TRUE(read(callsForCached));
    std::vector<int> counts;
    for (int frame = 0; frame < 3; ++frame) {
        WebGLLzmaBundles::Update();
        // Joins both values: 3 and 6 bundles without a call give 30 and 60, then 7 bundles and one
        // call give 71. The callback thus comes in the same frame as the last bundle.
        counts.push_back(WebGLBundleCache::totalAbCount * 10 + calls);
    }
    EXPECT_THAT(counts, ElementsAre(30, 60, 71));
    EXPECT_EQ(callsForCached, 1) << "its bundles were already loaded";

    ASSERT_TRUE(read(callsAfterStop));
    // Stopping has to drop the waiting callback. Initializing again makes `Update` usable, so the
    // zero below does not just come from a stopped reader.
    WebGLLzmaBundles::OnGameStop();
    WebGLLzmaBundles::Initialize();
    WebGLLzmaBundles::Update();
    EXPECT_EQ(callsAfterStop, 0);
}

TEST_F(PacksTest, ALuaPackServesEachFileOnceAndShrinks) {
    // Sizes chosen for the compaction below: "startup" has 8 bytes, which are not worth a smaller
    // buffer, while 6000 more are.
    const std::string big(6000, 'b'), rest(5500, 'r');
    const std::string pack = Compressed(LuaPackBody({{"startup", "return 1"}, {"big", big}, {"rest", rest}}));
    const auto bundle = ReadScripts(pack);
    ASSERT_TRUE(bundle);
    EXPECT_THAT(bundle->GetAllAssetNames(), ElementsAre("startup", "big", "rest"));
    EXPECT_EQ(bundle->LoadLuaBytes("startup"), "return 1");
    EXPECT_EQ(bundle->LoadLuaBytes("startup"), std::nullopt);
    EXPECT_EQ(bundle->LoadLuaBytes("missing"), std::nullopt);
    // One message of each kind, 1 * 10 + 1, so a repeated script and an unknown one are told
    // apart.
    EXPECT_EQ(log.Count("重复加载lua文件，startup") * 10 + log.Count("missing 不在lzmas/lua_game_brotli包里"), 11);

    const std::int64_t before = WebGLSharedBuffers::usingBufferSize;
    bundle->TryCompactionBuffer();
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, before) << "little has been read";
    EXPECT_EQ(bundle->LoadLuaBytes("big"), big);
    bundle->TryCompactionBuffer();
    // Frees both scripts read so far, 6000 + 8 bytes. "rest" has to survive the move into the
    // smaller buffer.
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, before - 6008);
    EXPECT_EQ(bundle->LoadLuaBytes("rest"), rest);
    bundle->Dispose(DestroyType::Immediate);
    EXPECT_EQ(bundle->LoadLuaBytes("rest"), std::nullopt);

    // Without the exact size, the buffer only shrinks after `ReleaseLoadedBuffer`.
    const auto login = ReadScripts(pack, false);
    ASSERT_TRUE(login);
    // After this, 8 bytes of "startup" and 5500 of "rest" are still needed. That is why less than
    // 6000 bytes may remain once the buffer is released.
    login->LoadLuaBytes("big");
    login->TryCompactionBuffer();
    EXPECT_EQ(WebGLSharedBuffers::usingBufferSize, 1024 * 1024);
    login->ReleaseLoadedBuffer(DestroyType::Delay);
    EXPECT_LT(WebGLSharedBuffers::usingBufferSize, 6000);
    EXPECT_EQ(login->LoadLuaBytes("startup"), "return 1");
    EXPECT_EQ(login->LoadLuaBytes("rest"), rest);
}

TEST_F(PacksTest, ScriptsMayOverlapInTheirPack) {
    const std::string script(4000, 'x');
    const auto entry = [](const char* name, int offset, int size) { return Text32(name) + Int32(offset) + Int32(size); };
    // Scripts "a", "b" and "d" are the same 4000 bytes, and "c" lies within them from 10 to 3010.
    // After "a" has been read, separate copies of the others would take 4000 + 3000 + 4000 = 11000
    // bytes, more than the original buffer.
    const std::string table = entry("a", 0, 4000) + entry("b", 0, 4000) + entry("c", 10, 3000) + entry("d", 0, 4000);
    const auto bundle = ReadScripts(Compressed(Int32(static_cast<std::int64_t>(table.size())) + table + script));
    ASSERT_TRUE(bundle);
    const std::int64_t before = WebGLSharedBuffers::usingBufferSize;
    for (const char* name : {"a", "b", "c", "d"}) {
        // The script consists of a single letter, so the expected text depends on the length alone
        // and not on the offset of "c".
        EXPECT_EQ(bundle->LoadLuaBytes(name), script.substr(0, *name == 'c' ? 3000 : 4000)) << name;
        bundle->TryCompactionBuffer();
        EXPECT_LE(WebGLSharedBuffers::usingBufferSize, before) << "copies must not need more room";
    }
    bundle->Dispose(DestroyType::Immediate);
}

TEST_F(PacksTest, ScriptsOfAPackWithAWrongByteNeverRun) {
    const std::string pack = Compressed(LuaPackBody({{"a", "return 1"}}));
    std::string md5 = MD52::GetMD5(pack);
    const auto canRead = [&](const std::string& manifestMd5, const std::string& name = "lzmas/lua_game_brotli") {
        // Replaces the whole list on each call, so that exactly one expected MD5 is in force for
        // the read that follows.
        WebGLAssetBundleManifest::luaAbList = {{"lzmas/lua_game_brotli", manifestMd5}};
        return WebGLLuaLzmaBundles::ReadLzma(name, "9", Download(pack), name + "_9", true, true) != nullptr;
    };
    EXPECT_TRUE(canRead(md5));
    // Swaps one digit for another that is certain to differ, so the MD5 keeps its form but no
    // longer matches.
    md5[5] = md5[5] == '0' ? '1' : '0';
    EXPECT_FALSE(canRead(md5));
    EXPECT_EQ(log.Count("MD5不一致， lzmas/"), 1);
    WebGLLuaConfuse::isOpenProfile = true;
    EXPECT_TRUE(canRead(md5, "lzmas/profile/lua_game_brotli")) << "it has other scripts than the normal pack with this MD5";
    EXPECT_TRUE(canRead(md5)) << "the login pack keeps its name";
    // Turned off again before the next check, so that only the setting below can explain why the
    // wrong MD5 is accepted there.
    WebGLLuaConfuse::isOpenProfile = false;
    WebGLPlatSetting::Get().isVerifyLuaPacks = false;
    EXPECT_TRUE(canRead(md5));
    // The settings object is shared, so the check has to be turned on again for whatever runs
    // later.
    WebGLPlatSetting::Get().isVerifyLuaPacks = true;
}

TEST_F(PacksTest, MutatedPacksAreReadOrRefused) {
    // Refused packs would fill the log with expected messages. It has to be enabled again before
    // the test ends.
    Log::SetEnabled(false);
    const int each = Rounds(200);
    // The seed is the number of rounds, so a failure can be repeated by running the same number
    // again.
    std::mt19937 random(each);
    const std::vector<std::string> sections = MakeSections();
    // Sections 8 and 13 are empty and leave nothing to change, so 12 of the 14 remain.
    std::vector<std::size_t> filled;    // the sections with content
    for (std::size_t i = 0; i < sections.size(); ++i)
        if (!sections[i].empty()) filled.push_back(i);
    const std::string configuration = ConfigurationBody(sections);
    const std::string bundles = BundlePackBody({{"ui/bag", MakeBundle("ui/bag")}, {"sky", MakeBundle("sky")}});
    const std::string scripts = LuaPackBody({{"startup", "return 1"}, {"other", "return 2"}});
    // Test each section of the configuration pack, the whole pack, and the two other kinds of packs.
    std::vector<int> good(filled.size() + 3);
    // The kinds take turns, so each of the 15 gets `each` rounds: 0 to 11 change one section, 12
    // the whole configuration, 13 the bundles and 14 the scripts.
    for (std::size_t i = 0; i < each * good.size(); ++i) {
        // Changes either the body before it is compressed, or the packed file.
        const auto spoil = [&](const std::string& body, std::string (*pack)(const std::string&)) {
            // Three times out of four the body is changed before packing, so the head and the
            // compression are correct and the damage reaches the parser. Otherwise the damage is
            // in the packed file itself, where the early checks can stop it.
            return random() % 4 ? pack(Mutate(body, random)) : Mutate(pack(body), random);
        };
        const std::size_t kind = i % good.size();
        if (kind <= filled.size()) {
            std::vector<std::string> changed = sections;
            if (kind < filled.size()) changed[filled[kind]] = Mutate(changed[filled[kind]], random);
            WebGLMemory::memoryCapacity = random() % 2 ? MemoryCapacity::Low : MemoryCapacity::Big;    // selects the lists
            good[kind] += ReadConfiguration(kind < filled.size() ? Compressed(ConfigurationBody(changed))
                                                                 : spoil(configuration, Compressed));
            // The intact table has ids 0 to 11, so this range goes past both ends. The results do
            // not matter; the lookups only have to cope with whatever tables the damaged pack has
            // left behind.
            for (int id = -1; id < 20; ++id) {
                std::string bundle, asset;
                WebGLDatabase::GuidToPath(id, bundle, asset);
                WebGLAssetBundleManifest::DownloadInfo info;
                WebGLAssetBundleManifest::TryGetInfo(StringPool::GetString(id), info);
            }
            WebGLSharedBuffers::Initialize();    // damaged tables can request large buffers
        } else if (kind == filled.size() + 1) {
            ReadBundles(spoil(bundles, random() % 2 ? Compressed : Plain));
            good[kind] += WebGLBundleCache::totalAbCount > 0;    // most changes damage one of the two bundles
            // Empties the cache, so that the count of bundles above starts from zero in the next
            // round of this kind.
            WebGLBundleCache::OnGameStop();
            WebGLBundleCache::Initialize();
        } else if (const auto bundle = ReadScripts(spoil(scripts, Compressed), random() % 2)) {
            ++good[kind];
            // Reads every script that a damaged table names, and moves the buffer after each one,
            // because wrong offsets and sizes could do harm in either step.
            for (const std::string& name : bundle->GetAllAssetNames()) {
                bundle->LoadLuaBytes(name);
                bundle->TryCompactionBuffer();
                bundle->ReleaseLoadedBuffer(DestroyType::Delay);
            }
            bundle->Dispose(DestroyType::Delay);
        }
        // Buffers given back with `Delay` are kept for a while, so they are destroyed from time to
        // time to stop them piling up over thousands of rounds.
        if (i % 100 == 0) {
            FinishDestroys();
            WebGLSharedBuffers::DestroyAllUnused();
        }
    }
    Log::SetEnabled(true);
    RecordProperty("read", testing::PrintToString(good));
    // With 200 rounds, each kind must be read more than 2 times and fewer than 200. If none
    // passed, the mutations would test only the first checks; if all passed, they would not damage
    // anything.
    EXPECT_THAT(good, testing::Each(testing::Gt(each / 100))) << "some changes must get past the header";
    EXPECT_THAT(good, testing::Each(testing::Lt(each)));
    // Small compared with the number of rounds, so a buffer lost in a common kind of failure would
    // add up and exceed it.
    EXPECT_LT(WebGLSharedBuffers::usingBufferSize, 100000);
}

}    // namespace
}    // namespace client
