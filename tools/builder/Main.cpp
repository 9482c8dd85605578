#include <cstdio>

#include "GameBuilder.h"
#include "script/DescribeAll.h"

int main(int count, char** words) {
    if (count != 3) {
        std::fputs("builder SOURCE OUT: builds OUT/server, which clients download, and OUT/app, which is installed\n", stderr);
        return 2;
    }
    try {
        client::DescribeAll();
        builder::GameBuilder(words[1]).Build(words[2]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
