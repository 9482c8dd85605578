#include "engine/base/WithoutPasswords.h"

#include <gtest/gtest.h>

#include "support/CapturedLog.h"

namespace engine {
namespace {

TEST(WithoutPasswords, RemovesOnlyNamesAndPasswordsBeforeAHost) {
    const std::pair<const char*, const char*> cases[] = {
        {"GET http://ann:secret@host:80/a?b=c@d failed", "GET http://host:80/a?b=c@d failed"},
        {"http://ann:p@ss,w0rd@host,https://bob@other", "http://host,https://other"},
        {"http://host/icon@2x.png by ann@host", "http://host/icon@2x.png by ann@host"},
        {"http://host?mail=ann@host \"http://host\" ann@host", "http://host?mail=ann@host \"http://host\" ann@host"},
        {"http://", "http://"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(WithoutPasswords(text), expected);

    CapturedLog log;
    Log::Error("no answer from {0}", "http://ann:secret@host/query");
    EXPECT_EQ(log.Last(), "no answer from http://host/query");
}

}    // namespace
}    // namespace engine
