#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/base/Callback.h"

namespace engine {
namespace {

TEST(Callback, ReturnsTheLastResultAndRemovesTheLastEqualSequence) {
    std::string heard;
    using Letter = Callback<char(std::string)>;
    const auto letter = [&](char own) -> Letter {
        return [&heard, own](const std::string& mark) {
            heard += own + mark;
            return own;
        };
    };
    const Letter a = letter('a'), b = letter('b'), all = a + b + a + b + a;
    const std::pair<Letter, const char*> cases[] = {
        {all, "a.b.a.b.a."},
        {all - (a + b), "a.b.a."},
        {all - b, "a.b.a.a."},
        {all - (b + b), "a.b.a.b.a."},
        {all - Letter(), "a.b.a.b.a."},
        {a - letter('a'), "a."},
        {a - all, "a."},
        {all - all, ""},
    };
    for (const auto& [callback, expected] : cases) {
        heard.clear();
        const char result = callback(".");
        EXPECT_EQ(heard, expected);
        EXPECT_EQ(result, heard.empty() ? '\0' : heard[heard.size() - 2]);
    }
    EXPECT_EQ(all - (b + a), a + b + a);
    EXPECT_NE(a + b, b + a);
}

TEST(Callback, AnEntryMayFailOrDestroyTheListThatItStandsIn) {
    for (const bool isEvent : {false, true}) {
        auto callback = std::make_unique<Callback<void()>>();
        auto event = std::make_unique<Event<>>();
        std::string heard;
        const auto add = [&](const Callback<void()>& entry) { isEvent ? event->AddListener(entry) : void(*callback += entry); };
        add([&, word = std::string(100, 'a')] {
            callback.reset();
            event.reset();
            heard += word.back();
        });
        add([] { throw std::runtime_error("on purpose"); });
        add([&] { heard += 'c'; });
        isEvent ? event->Invoke() : (*callback)();
        EXPECT_EQ(heard, "ac");
    }
}

}    // namespace
}    // namespace engine
