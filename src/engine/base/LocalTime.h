#pragma once

namespace engine {

/// The time on the player's clock, for stamps that people read. Delays and durations come from `Clock`.
struct LocalTime {
    int year = 0, month = 0, day = 0;    // month and day from 1
    int hour = 0, minute = 0, second = 0, millisecond = 0;

    static LocalTime Now();
};

}    // namespace engine
