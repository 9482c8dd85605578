#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/lua/LuaLog.h"
#include "engine/base/Log.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

TEST(LuaLog, WritesAnyValueInOneForm) {
    lua::ScriptReader files;
    lua::State state(files);
    LuaLog::OpenLibs(state);
    const CapturedLog log;
    state.Run("print_log(1, nil, true, {a = 1}) print_error({{{{{}}}}}) print_warning(print) c_print('a', 2.5)", "test");
    std::vector<std::string> lines;
    for (const auto& [text, type] : log.Messages()) lines.push_back(ToText(static_cast<int>(type)) + ":" + text);
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_EQ(lines[0], "3:1    nil    true    {a = 1}");
    EXPECT_EQ(lines[1], "0:{1 = {1 = {1 = {1 = {...}}}}}");
    EXPECT_THAT(lines[2], testing::MatchesRegex("2:function:0x[0-9A-F]+"));
    EXPECT_EQ(lines[3], "3:a    2.5");
}

}    // namespace
}    // namespace client
