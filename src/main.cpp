#include <cstdio>

#include "core/native/LocalPhone.h"
#include "engine/app/Application.h"
#include "engine/base/MemoryUse.h"
#include "net/TcpConnection.h"
#include "root/GameRoot.h"
#include "script/DescribeAll.h"

int main(int count, char** words) {
    engine::MemoryUse::KeepFreedMemory();
    std::string error;
    const auto options = engine::Options::Parse(count, words, error);
    if (!options) {
        std::fprintf(stderr, "%s; --help lists the options\n", error.c_str());
        return 2;
    }
    if (options->isHelp) {
        std::printf("client [options]: plays the game that the setting file names\n%s", engine::Options::Usage());
        return 0;
    }
    client::DescribeAll();
    engine::Application application(*options, {.title = "Game", .width = 720, .height = 1280, .isOnline = [] {
                                                   return client::TcpConnection::CountOpen() > 0;
                                               }});
    if (!application.IsOpen()) return 1;
    client::UseLocalPhone();
    const int code = application.Run(&client::GameRoot::Launch);
    if (const int open = client::TcpConnection::CountOpen())
        engine::Log::Info("[NetClient]Closed by the game at the end of the program: {0} connections still open", open);
    // A player may close the window before the game has started; that is not an error.
    const bool isPlayed = options->frames == 0 && options->input.empty();
    if (code != 0 || isPlayed || client::GameRoot::HasStarted()) return code;
    engine::Log::Error("The game did not start");
    return 1;
}
