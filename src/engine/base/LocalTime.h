#pragma once

namespace engine {

/// The local date and time of the device, for people to read. Use `Clock` for delays and durations.
struct LocalTime {
    int year = 0, month = 0, day = 0;    // month and day start at 1
    int hour = 0, minute = 0, second = 0, millisecond = 0;

    static LocalTime Now();
};

}    // namespace engine
