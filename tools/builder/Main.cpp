/*
 * Checks the command line, reports gaps in the source folder and builds the game if there are
 * none. The exit code is 0 for success or help, 1 for a faulty source and 2 for wrong arguments.
 */
#include <cstdio>
#include <string_view>

#include "GameBuilder.h"
#include "Gaps.h"
#include "script/DescribeAll.h"

int main(int count, char** words) {
    const std::string_view first = count > 1 ? words[1] : "";
    const bool isHelp = first == "--help" || first == "-h";
    if (isHelp || count != 3) {
        std::fputs("builder SOURCE OUT: builds OUT/server, which clients download, and OUT/app, which is installed\n",
                   isHelp ? stdout : stderr);
        return isHelp ? 0 : 2;
    }
    try {
        client::DescribeAll();
        const std::vector<std::string> gaps = builder::FindGaps(words[1]);
        for (const std::string& gap : gaps) std::fprintf(stderr, "%s\n", gap.c_str());
        // All gaps have been printed by now, and none of the output has been written.
        if (!gaps.empty()) return 1;
        builder::GameBuilder(words[1]).Build(words[2]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
