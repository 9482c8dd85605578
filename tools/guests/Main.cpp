/*
 * Reads a port and a count, then moves two groups of simulated players forward in steps of a tenth
 * of a second until an exception ends the program.
 */
#include <chrono>
#include <cstdio>
#include <stdexcept>
#include <string_view>
#include <thread>

#include "engine/base/ParseNumber.h"
#include "guests/Guests.h"

int main(int count, char** words) {
    const std::string_view first = count > 1 ? words[1] : "";
    const bool isHelp = first == "--help" || first == "-h";
    // Anything but exactly two arguments, or one that is no number, becomes 0 and so leads to the
    // usage text.
    const auto read = [&](int index) { return count == 3 ? engine::ParseNumber<int>(words[index]).value_or(0) : 0; };
    const int port = read(1), guestCount = read(2);
    if (isHelp || port <= 0 || guestCount <= 0) {
        std::fprintf(isHelp ? stdout : stderr,
                     "guests PORT COUNT: simulates COUNT players on the isle, and a quarter as many in the wood.\n"
                     "PORT is the game port, the last number of the server's first line.\n");
        return isHelp ? 0 : 2;
    }
    try {
        Guests onTheIsle(port), inTheWood(port, 2);
        onTheIsle.SetCount(guestCount);
        // Whole division: fewer than 4 guests on the isle leave the wood empty.
        inTheWood.SetCount(guestCount / 4);
        for (;;) {
            constexpr double step = 0.1;
            onTheIsle.Live(step);
            inTheWood.Live(step);
            std::this_thread::sleep_for(std::chrono::duration<double>(step));
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "guests: %s\n", error.what());
        return 1;
    }
}
