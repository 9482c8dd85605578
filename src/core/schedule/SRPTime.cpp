#include "core/schedule/SRPTime.h"

#include "engine/base/Clock.h"
#include "engine/base/Format.h"

namespace client {
namespace {

/// A value that is read at most once a frame.
template <class T>
struct FrameValue {
    T value{};
    int frame = 0;

    template <class Read>
    const T& Get(Read read) {
        if (frame != SRPTime::GetFrameCount()) {
            value = read();
            frame = SRPTime::GetFrameCount();
        }
        return value;
    }
};

FrameValue<float> realTimeSinceStart;
FrameValue<LocalTime> dateTimeNow;
FrameValue<std::string> logerTimeStr;

}    // namespace

int SRPTime::frameCount = 0;

float SRPTime::GetFrameTime() {
    return realTimeSinceStart.Get([] { return static_cast<float>(Clock::Seconds()); });
}

const LocalTime& SRPTime::GetFrameDateTimeNow() { return dateTimeNow.Get(LocalTime::Now); }

const std::string& SRPTime::GetLogerTimeStr() {
    return logerTimeStr.Get([] { return MakeLogTimeStamp(GetFrameDateTimeNow(), frameCount); });
}

std::string MakeLogTimeStamp(const LocalTime& time, int frameCount) {
    return Format("【{0:00}:{1:00}:{2:00}.{3:00}-{4}】", time.hour, time.minute, time.second, time.millisecond, frameCount % 999);
}

}    // namespace client
