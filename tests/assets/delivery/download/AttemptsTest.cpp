#include "assets/delivery/download/Attempts.h"

#include "support/DeliveryFixture.h"

namespace client {
namespace {

using AttemptsTest = DeliveryFixture;

TEST_F(AttemptsTest, LookUpTheAddressAgainForSomeSecondsAfterTheFirstAnswer) {
    constexpr WebResult bad = WebResult::BadContent, missing = WebResult::ServerFailure, silent = WebResult::NetworkFailure;
    struct Case {
        const char* what;
        std::vector<WebResult> results;    // one each second
        int seconds, secondsWithOther;     // after the last one, in which the next attempt looks up the address
    };
    const Case cases[] = {
        {"the first attempt", {}, 0, 0},
        {"a wrong file", {bad}, 10, 3},
        {"a missing file", {missing}, 10, 3},
        {"further answers don't prolong it", {bad, missing, bad}, 8, 1},
        {"one of the servers is silent", {silent, bad}, 7, 0},
        {"the last attempt had no answer", {bad, silent}, 0, 0},
        {"a silent server between two answers", {bad, silent, bad}, 8, 1},
    };
    for (const Case& test : cases) {
        Attempts only(true), withOther(false);
        for (const WebResult result : test.results) {
            NextFrame(1);
            only.Fail(result);
            withOther.Fail(result);
        }
        NextFrame(0.5);    // sums of times are rounded, so don't ask at the very end of a time
        int seconds = 0, secondsWithOther = 0;
        for (int i = 0; i < 20; ++i) {
            EXPECT_EQ(only.ForgetsAddress(true), withOther.ForgetsAddress()) << test.what;
            seconds += only.ForgetsAddress();
            secondsWithOther += withOther.ForgetsAddress();
            NextFrame(1);
        }
        EXPECT_EQ(seconds, test.seconds) << test.what;
        EXPECT_EQ(secondsWithOther, test.secondsWithOther) << test.what;
    }
}

}    // namespace
}    // namespace client
