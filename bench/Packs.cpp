// Compares reading the start-up tables with the Brotli decoder alone, and downloads with libcurl alone.
#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include <deque>
#include <random>
#include <thread>

#include "Decompress.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "builder/formats/ConfigurationPack.h"
#include "builder/formats/Packs.h"
#include "core/WebGLGameEngineEvent.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/content/BundleWriter.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "tools/server/ServerProcess.h"

namespace client {
namespace {

constexpr int bundleCount = 50000, assetCount = 200000;

/// A configuration pack like that of a large game. All names, MD5s and GUIDs differ.
const std::string& ConfigurationPack() {
    static const std::string pack = [] {
        std::mt19937 random(1);
        const auto digits = [&] {
            std::string text;
            for (int i = 0; i < 32; ++i) text += "0123456789abcdef"[random() % 16];
            return text;
        };
        builder::ConfigurationPack tables;
        for (int i = 0; i < bundleCount; ++i)
            tables.bundles.push_back({Format("actor/role/body_{0:00000}_prefab", i), digits(), random() % 1000000, 4, {}});
        for (int i = 0; i < assetCount; ++i)
            tables.assets.push_back(
                {digits(), tables.bundles[random() % bundleCount].name, Format("body_{0}_{1}.asset", random() % 100000, i % 7)});
        return builder::WritePack(tables.Write());
    }();
    return pack;
}

void DecompressConfiguration(benchmark::State& bench) { DecompressPack(bench, ConfigurationPack()); }
BENCHMARK(DecompressConfiguration)->Unit(benchmark::kMillisecond);

/// Includes the decompression. The aim is at most twice the time of `DecompressConfiguration`.
void DecompressAndReadConfiguration(benchmark::State& bench) {
    WebGLSharedBuffers::Initialize();
    for (auto _ : bench) {
        if (!WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "1", WebGLSharedBuffers::Wrap(ConfigurationPack(), "bench"),
                                              "none"))
            bench.SkipWithError("The pack can't be read");
    }
}
BENCHMARK(DecompressAndReadConfiguration)->Unit(benchmark::kMillisecond);

// The benchmarks below download 500 small bundles from a local server, over twelve connections.

constexpr int fileCount = 500, connectionCount = 12;

const std::string& SmallBundle() {
    static const std::string bundle = [] {
        BundleWriter writer("small");
        writer.Add("content", "SceneObject", Json::object(), {std::string(20000, 'x')});
        return writer.Write();
    }();
    return bundle;
}

std::string ServerUrl() {
    static ServerProcess server;
    if (!std::filesystem::exists(server.folder / "server"))
        for (int i = 0; i < fileCount; ++i) server.Write(Format("server/{0}_m", i), SmallBundle());
    return Format("http://127.0.0.1:{0}", server.port);
}

/// The usual loop sleeps until data arrives. The polling one never sleeps, and uses a whole core.
void FetchWithCurlAlone(benchmark::State& bench, bool isPolling) {
    const std::string url = ServerUrl();
    CURLM* multi = curl_multi_init();
    curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, 64L);
    const auto receive = +[](char* data, std::size_t, std::size_t size, void* body) {
        static_cast<std::string*>(body)->append(data, size);
        return size;
    };
    for (auto _ : bench) {
        std::deque<std::string> bodies;
        int begun = 0, ended = 0;
        const auto begin = [&] {
            CURL* handle = curl_easy_init();
            curl_easy_setopt(handle, CURLOPT_URL, (url + "/" + std::to_string(begun++) + "_m").c_str());
            curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
            curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, receive);
            curl_easy_setopt(handle, CURLOPT_WRITEDATA, &bodies.emplace_back());
            curl_multi_add_handle(multi, handle);
        };
        while (begun < connectionCount) begin();
        while (ended < fileCount) {
            int running = 0, left = 0;
            curl_multi_perform(multi, &running);
            while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
                CURL* handle = message->easy_handle;
                curl_multi_remove_handle(multi, handle);
                curl_easy_cleanup(handle);
                ++ended;
                if (begun < fileCount) begin();
            }
            if (isPolling)
                std::this_thread::yield();
            else if (ended < fileCount)
                curl_multi_poll(multi, nullptr, 0, 100, nullptr);
        }
    }
    curl_multi_cleanup(multi);
    bench.SetItemsProcessed(bench.iterations() * fileCount);
}
BENCHMARK_CAPTURE(FetchWithCurlAlone, sleeping, false)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(FetchWithCurlAlone, polling, true)->Unit(benchmark::kMillisecond)->UseRealTime();

/// Also loads each bundle and calls back. Another thread writes the files to the disk, which may take a little longer.
void FetchBundles(benchmark::State& bench) {
    DescribeObjects();
    AssetBundle::Describe();
    const Path folder = std::filesystem::temp_directory_path() / "bench-packs";
    DeviceFacts::Get().dataPath = folder;
    WebGLGameEngineEvent::roleLevel = 100;
    for (auto _ : bench) {
        bench.PauseTiming();
        std::filesystem::remove_all(folder);
        WebGLSharedBuffers::Initialize();
        WebGLBundleCache::Initialize();
        WebGLUpdateUrl::Init(ServerUrl(), "", nullptr);
        WebGLLoadCache::Initialize();
        WebGLLoadUtility::Initialize("");
        bench.ResumeTiming();
        int ended = 0;
        for (int i = 0; i < fileCount; ++i)
            WebGLLoadUtility::ReqDownloadAssetBundle(
                std::to_string(i), "m", "", static_cast<std::int32_t>(SmallBundle().size()), "",
                [&](AssetBundle* bundle, LoadResult) { ended += bundle ? 1 : 0; }, LoadPriority::Sync, LoadRequester::Unknown);
        while (ended < fileCount) {
            Clock::BeginFrame();
            MainThread::RunPosted();
            WebGLLoadUtility::Update();
            WebGLLoadCache::Update();
            std::this_thread::yield();
        }
        bench.PauseTiming();
        WebGLLoadUtility::Clear();
        WebGLLoadCache::Clear();
        WebGLBundleCache::OnGameStop();
        FinishDestroys();
        bench.ResumeTiming();
    }
    std::filesystem::remove_all(folder);
    bench.SetItemsProcessed(bench.iterations() * fileCount);
}
BENCHMARK(FetchBundles)->Unit(benchmark::kMillisecond)->UseRealTime();

}    // namespace
}    // namespace client
