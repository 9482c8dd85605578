#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include <nlohmann/json.hpp>

#include "engine/base/Files.h"
#include "support/WaitUntil.h"
#include "tools/server/Player.h"
#include "tools/server/ServerProcess.h"

namespace {

using boost::asio::ip::tcp;
using server::Message;
using testing::HasSubstr;

struct Reply {
    int status = 0;    // 0 if there was no answer
    std::string body;
};

Reply Request(int port, const std::string& head, const std::string& body = {}, std::chrono::milliseconds patience = testTimeout) {
    tcp::iostream stream("127.0.0.1", std::to_string(port));
    stream.expires_after(testTimeout);
    stream << head << " HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\nContent-Type: multipart/form-data; boundary=b\r\n"
           << "Content-Length: " << body.size() << "\r\n\r\n"
           << body << std::flush;
    stream.expires_after(patience);
    const std::string all(std::istreambuf_iterator<char>(stream), {});
    const std::size_t end = all.find("\r\n\r\n");
    if (end == std::string::npos) return {};
    return {std::stoi(all.substr(9)), all.substr(end + 4)};
}

TEST(Server, TellsWhereItsContentIsAndServesNothingElse) {
    ServerProcess server({"--audit-key", "key"});
    server.Write("server/version.txt", "20240102_x\n");
    server.Write("server/packs/a", "abcdef");
    server.Write("secret", "s");
    const auto reply = nlohmann::json::parse(Request(server.port, "GET /query").body);
    EXPECT_EQ(reply["version_info"]["assets_info"]["version"], "20240102_x");
    EXPECT_EQ(reply["param_list"]["update_url"], "http://127.0.0.1:" + std::to_string(server.port));
    EXPECT_EQ(reply["param_list"]["update_url2"], "http://127.0.0.1:" + std::to_string(server.secondPort));
    EXPECT_EQ(reply["param_list"]["server_list"][0]["port"], server.gamePort);

    server.Write("query.json", R"({"ret": "login block", "msg": {"ip": "1%2"}, "param_list": null, "version_info": null})");
    EXPECT_EQ(Request(server.port, "GET /query").body, R"({"ret":"login block","msg":{"ip":"1%2"}})");
    // The reply is the Base64 form of "3abc", followed by "%7B%7D" after XOR with the key.
    server.Write("query.json", R"({"ret": null, "param_list": null, "version_info": null})");
    EXPECT_EQ(Request(server.port, "GET /audit").body, "M2FiY05SO05SPQ==");

    const std::pair<const char*, int> cases[] = {
        {"GET /packs/a?v=1", 200},   {"GET /packs%2Fa", 200},     {"GET /packs", 404},   {"GET /../secret", 404},
        {"GET /%2e%2e/secret", 404}, {"GET //etc/hostname", 404}, {"PUT /packs/a", 405},
    };
    for (const auto& [head, status] : cases) EXPECT_EQ(Request(server.port, head).status, status) << head;
    EXPECT_EQ(server.Stop(), 0);
}

TEST(Server, GoesWrongOnPurpose) {
    struct Case {
        std::vector<std::string> switches;
        Reply first, second;
    };
    const Case cases[] = {
        {{"--refuse", "1"}, {503, ""}, {200, "abcdef"}},
        {{"--missing-first", "1"}, {404, ""}, {200, "abcdef"}},
        {{"--cut", "1"}, {200, "abc"}, {200, "abcdef"}},
        {{"--spoil", "1"}, {200, "abc>?<"}, {200, "abcdef"}},
        {{"--silent"}, {0, ""}, {0, ""}},
        {{"--silent", "--only", "other"}, {200, "abcdef"}, {200, "abcdef"}},
        {{"--rate", "60"}, {200, "abcdef"}, {200, "abcdef"}},
    };
    for (const Case& one : cases) {
        ServerProcess server(one.switches);
        server.Write("server/a", "abcdef");
        for (const Reply& expected : {one.first, one.second}) {
            // A silent server never answers, so a short time-out is safe there even on a slow machine.
            const Reply reply =
                Request(server.port, "GET /a", {}, expected.status == 0 ? std::chrono::milliseconds(500) : testTimeout);
            EXPECT_EQ(reply.status, expected.status) << one.switches.front();
            EXPECT_EQ(reply.body, expected.body) << one.switches.front();
        }
        EXPECT_EQ(Request(server.secondPort, "GET /a").body, "abcdef") << "the other port has no faults";
        ASSERT_TRUE(WaitUntil([&] { return server.ReadLog().size() == 3; }));
        EXPECT_EQ(server.Stop(), 0);
        const auto log = server.ReadLog();
        const auto first = std::ranges::find(log, server.port, &ServerProcess::Line::port);
        EXPECT_EQ(first->bytes, one.first.body.size()) << one.switches.front();
    }
}

TEST(Server, TakesReportsAndFiles) {
    ServerProcess server;
    Request(server.port, "POST /report", "12%09kp62%09a+b");
    const std::string form =
        "--b\r\nContent-Disposition: form-data; name=\"file\"; filename=\"r.csv\"\r\n\r\nx,\r\ny\r\n--b--\r\n";
    EXPECT_EQ(Request(server.port, "POST /profile/report?game_id=1", form).status, 200);
    EXPECT_EQ(Request(server.port, "POST /profile/report", "no form").status, 400);
    EXPECT_EQ(Request(server.port, "GET /json/r.csv").body, "x,\r\ny");
    server.Stop();
    const auto log = server.ReadLog();
    ASSERT_EQ(log.size(), 4u);
    EXPECT_EQ(log[0].note, "12\tkp62\ta b");
    EXPECT_EQ(log[1].note, "r.csv 5");
}

TEST(Server, KeepsFilesForLaterRuns) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "uploads";
    const auto send = [](const ServerProcess& server, const std::string& text) {
        const std::string head = "--b\r\nContent-Disposition: form-data; name=\"file\"; filename=\"../a/b.csv\"\r\n\r\n";
        EXPECT_EQ(Request(server.port, "POST /profile/report", head + text + "\r\n--b--\r\n").status, 200);
    };
    for (const bool isFirst : {true, false}) {
        ServerProcess server({"--uploads", folder});
        if (isFirst)
            for (const char* text : {"first", "second", "second", "x"}) send(server, text);
        EXPECT_EQ(Request(server.port, "GET /json/../a/b.csv").body, "x");
        engine::WriteFile(folder / ".._a_b.csv", "edited");
        EXPECT_EQ(Request(server.port, "GET /json/../a/b.csv").body, "edited") << "people mark rows in these tables";
        engine::WriteFile(folder / ".._a_b.csv", "x");
        EXPECT_EQ(Request(server.port, "GET /json/c.csv").status, 404);
    }
    EXPECT_EQ(engine::ReadFile(folder / ".._a_b.csv"), "x");
    EXPECT_EQ(engine::ReadFile(folder / ".._a_b.1.csv"), "first") << "what comes later does not replace it";
    EXPECT_EQ(engine::ReadFile(folder / ".._a_b.2.csv"), "second");
    std::filesystem::remove_all(folder);
}

TEST(Server, PlayersHearEachOther) {
    ServerProcess server({"--game-bytes"});
    Player anna(server.gamePort), bo(server.gamePort);
    anna.Say(Message::Chat, "too early");
    anna.Say(Message::Login, "Anna");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Welcome));
    bo.Say(Message::Login, "Bo");
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Welcome));
    anna.Say(Message::Chat, "hello");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Said));
    EXPECT_THAT(bo.heard, HasSubstr("hello"));
    anna.Say(Message::Move, 1.0f, 2.0f, 3.0f);
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Moved));
    Player cai(server.gamePort);
    cai.Say(Message::Login, "Cai");
    EXPECT_EQ(cai.Hear(), static_cast<int>(Message::Welcome));
    EXPECT_EQ(cai.Hear(), static_cast<int>(Message::Moved)) << "where Anna stands";
    anna.Say(Message::Travel, 7);
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::ChangeScene));
    EXPECT_EQ(anna.heard[4], 7);
    anna.stream.close();
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Left));
}

TEST(Server, PlayersHearOnlyThoseOnTheirMap) {
    ServerProcess server;
    Player anna(server.gamePort), bo(server.gamePort);
    for (Player* player : {&anna, &bo}) {
        player->Say(Message::Login, player == &anna ? "Anna" : "Bo");
        EXPECT_EQ(player->Hear(), static_cast<int>(Message::Welcome));
        player->Say(Message::Travel, 2);
        EXPECT_EQ(player->Hear(), static_cast<int>(Message::ChangeScene));
    }
    anna.Say(Message::Move, 1.0f, 2.0f, 3.0f);
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Moved)) << "nobody has left yet";
    anna.Say(Message::Arrive, 3);    // where she was not sent to
    anna.Say(Message::Arrive, 2);
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Left));
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Welcome));
    EXPECT_EQ(anna.heard[8], 2);
    anna.Say(Message::Move, 4.0f, 5.0f, 6.0f);
    anna.Say(Message::Chat, "is anybody here?");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    bo.Say(Message::Arrive, 2);
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Welcome)) << "and no messages from the other map";
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Moved)) << "where Anna stands";
    bo.Say(Message::Chat, "I am");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    server.Stop();
    int refused = 0;
    for (const auto& line : server.ReadLog()) refused += line.status == 403;
    EXPECT_EQ(refused, 1);
}

TEST(Server, OnlyPlayersWhosePingsStopAreDropped) {
    ServerProcess server({"--game-timeout", "0.5"});
    Player anna(server.gamePort), bo(server.gamePort);
    for (Player* player : {&anna, &bo}) {
        player->Say(Message::Login, "Kai");
        EXPECT_EQ(player->Hear(), static_cast<int>(Message::Welcome));
    }
    anna.Say(Message::Ping, 1);
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Pong));
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Left)) << "he has never sent a ping, and stays";
    EXPECT_EQ(anna.Hear(), 0);
}

TEST(Server, TakesClientsAgainAfterItHadTooManyOpenFiles) {
    ServerProcess server;
    server.Write("server/a", "abcdef");
    Player anna(server.gamePort);
    anna.Say(Message::Ping, 1);
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Pong));
    server.LimitFiles(3);
    tcp::iostream early("127.0.0.1", std::to_string(server.port));
    Player bo(server.gamePort);
    bo.Say(Message::Login, "Bo");
    anna.Say(Message::Ping, 2);
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Pong)) << "the server has noticed the two others before this ping";
    server.LimitFiles(100);
    EXPECT_EQ(bo.Hear(), static_cast<int>(Message::Welcome));
    EXPECT_EQ(Request(server.port, "GET /a").body, "abcdef");
}

TEST(Server, TheGameGoesWrongOnPurpose) {
    ServerProcess server({"--game-burst", "2", "--game-break", "4", "--game-vanish", "5"});
    Player player(server.gamePort);
    for (int i = 0; i < 4; ++i) player.Say(Message::Ping, i);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(player.Hear(), static_cast<int>(Message::Pong));
    EXPECT_EQ(player.Hear(), 0) << "the length is wrong";
    player.Say(Message::Ping, 5);
    EXPECT_FALSE(player.stream.ignore(1000).good()) << "the connection has ended";
    server.Stop();
    EXPECT_EQ(server.ReadLog().back().note, "vanished on purpose");
}

}    // namespace
