// Compares our reader for the query server's reply with the JSON library that the rest of the program uses.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "core/json/JsonConvert.h"

namespace client {
namespace {

// Parses one constant reply again and again, once with nlohmann::json::parse and once with
// JsonConvert::AnalysisJson, and reports the speed of both in bytes per second. The text is a raw
// literal, so the addresses keep their "\/" and both parsers meet this escape, as well as names
// outside ASCII, nested objects and arrays.
constexpr std::string_view reply = R"({
    "ret": "ok",
    "msg": {"ip": "", "device": ""},
    "param_list": {
        "update_url": "https:\/\/cdn-one.example.com\/game\/android\/release",
        "update_url2": "https:\/\/cdn-two.example.com\/game\/android\/release",
        "report_url": "https:\/\/report.example.com\/client\/step",
        "report_url2": "https:\/\/report-two.example.com\/client\/step",
        "agent_id": 17, "channel_id": "10023", "client_ip": "203.0.113.77",
        "fallback_url": ["https:\/\/query-a.example.com\/query", "https:\/\/query-b.example.com\/query",
                         "https:\/\/query-c.example.com\/query"],
        "switch_list": {"update_package": false, "newui_audit_version": false, "open_voice": true, "open_report": true}
    },
    "server_info": {"server_time": 1718000000, "last_server": 1203, "server_list": [
        {"id": 1201, "name": "云海之巅", "ip": "198.51.100.11", "port": 9001, "flag": 1, "open_time": 1716000000},
        {"id": 1202, "name": "青山不改", "ip": "198.51.100.12", "port": 9001, "flag": 1, "open_time": 1716500000},
        {"id": 1203, "name": "绿水长流", "ip": "198.51.100.13", "port": 9001, "flag": 3, "open_time": 1717000000},
        {"id": 1204, "name": "星河入梦", "ip": "198.51.100.14", "port": 9001, "flag": 2, "open_time": 1717500000}
    ]},
    "version_info": {
        "assets_info": {"version": "20240611.3_main|20240611.3_dxt|20240611.3_gl2"},
        "package_info": {"version": "1.4.2", "url": "https:\/\/cdn-one.example.com\/game\/android\/client-1.4.2.apk",
                         "md5": "9e107d9d372bb6826bd81d3542a419d6", "name": "client", "desc": "新版本", "size": 183500800,
                         "msg": "请更新到最新版本"}
    }
})";

void QueryReplyByLibrary(benchmark::State& bench) {
    // DoNotOptimize uses the parsed value, so the compiler can't drop the call as dead code. The
    // library throws on malformed text, so a broken reply would end the run instead of giving a
    // time.
    for (auto _ : bench) benchmark::DoNotOptimize(nlohmann::json::parse(reply));
    bench.SetBytesProcessed(bench.iterations() * reply.size());
}
BENCHMARK(QueryReplyByLibrary);

void QueryReply(benchmark::State& bench) {
    for (auto _ : bench) benchmark::DoNotOptimize(JsonConvert::AnalysisJson(reply));
    // Counts the same bytes for each pass as the benchmark above. This makes the two speeds
    // directly comparable, even though the numbers of iterations differ.
    bench.SetBytesProcessed(bench.iterations() * reply.size());
}
BENCHMARK(QueryReply);

}    // namespace
}    // namespace client
