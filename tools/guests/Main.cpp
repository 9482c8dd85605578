#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <thread>

#include "guests/Guests.h"

int main(int count, char** words) {
    const int port = count == 3 ? std::atoi(words[1]) : 0, guestCount = count == 3 ? std::atoi(words[2]) : 0;
    if (port <= 0 || guestCount <= 0) {
        std::fprintf(stderr, "guests PORT COUNT: so many players come to the isle, a quarter as many to the wood\n");
        return 2;
    }
    try {
        Guests onTheIsle(port), inTheWood(port, 2);
        onTheIsle.SetCount(guestCount);
        inTheWood.SetCount(guestCount / 4);
        for (;;) {
            constexpr double step = 0.1;
            onTheIsle.Live(step);
            inTheWood.Live(step);
            std::this_thread::sleep_for(std::chrono::duration<double>(step));
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The guests are on their way home: %s\n", error.what());
        return 1;
    }
}
