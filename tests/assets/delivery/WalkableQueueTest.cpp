#include "assets/delivery/WalkableQueue.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <optional>
#include <random>
#include <string>
#include <vector>

namespace client {
namespace {

struct Letter : QueueLink<Letter> {
    explicit Letter(char name) : name(name) {}
    char name;
};

class WalkableQueueTest : public testing::Test {
protected:
    WalkableQueueTest() {
        for (char name = 'a'; name <= 'e'; ++name) {
            letters.push_back(std::make_unique<Letter>(name));
            queue.Add(*letters.back());
        }
    }
    Letter& Get(char name) { return *letters[name - 'a']; }
    std::string Walk(const std::function<void(Letter&)>& visit = nullptr) {
        std::string seen;
        for (Letter& letter : queue) {
            seen += letter.name;
            if (visit) visit(letter);
        }
        return seen;
    }

    std::vector<std::unique_ptr<Letter>> letters;
    WalkableQueue<Letter> queue, other;
};

TEST_F(WalkableQueueTest, AWalkSurvivesWhateverItsVisitsDo) {
    struct Case {
        const char* what;
        std::function<void(Letter&)> visit;
        const char* seen;
        const char* left;
    };
    const Case cases[] = {
        {"nothing", nullptr, "abcde", "abcde"},
        {"takes itself out", [&](Letter& letter) { letter.LeaveQueue(); }, "abcde", ""},
        {"takes the next one out",
         [&](Letter& letter) {
             if (letter.name == 'b') Get('c').LeaveQueue();
         },
         "abde", "abde"},
        {"takes itself and the next two out",
         [&](Letter& letter) {
             if (letter.name == 'b')
                 for (char name : {'d', 'b', 'c'}) Get(name).LeaveQueue();
         },
         "abe", "ae"},
        {"moves to another queue", [&](Letter& letter) { other.Add(letter); }, "abcde", ""},
        {"lines up again", [&](Letter& letter) { queue.Add(letter); }, "abcde", "abcde"},
        {"moves the next one to the end",
         [&](Letter& letter) {
             if (letter.name == 'a') queue.Add(Get('b'));
         },
         "acde", "acdeb"},
        {"empties the queue",
         [&](Letter& letter) {
             if (letter.name == 'c') queue.Clear();
         },
         "abc", ""},
        {"walks inside the walk and empties it",
         [&](Letter& letter) {
             if (letter.name == 'b') Walk([](Letter& inner) { inner.LeaveQueue(); });
         },
         "ab", ""},
    };
    for (const Case& test : cases) {
        for (auto& letter : letters) queue.Add(*letter);
        EXPECT_EQ(Walk(test.visit), test.seen) << test.what;
        EXPECT_EQ(Walk(), test.left) << test.what;
        EXPECT_EQ(queue.Count(), static_cast<int>(std::string(test.left).size())) << test.what;
    }
}

TEST_F(WalkableQueueTest, RecordsAndQueuesMayDieDuringAWalk) {
    EXPECT_EQ(Walk([&](Letter& letter) {
                  if (letter.name == 'b') letters.erase(letters.begin() + 1, letters.begin() + 4);
              }),
              "abe");

    auto doomed = std::make_unique<WalkableQueue<Letter>>();
    doomed->Add(*letters.front());
    WalkableQueue<Letter>::Cursor cursor(*doomed);
    EXPECT_EQ(cursor.Next(), letters.front().get());
    doomed.reset();
    EXPECT_EQ(cursor.Next(), nullptr);
    EXPECT_FALSE(letters.front()->IsQueued());
}

TEST_F(WalkableQueueTest, ACursorGoesOnWhereItStoppedAndStartsAgainAfterTheEnd) {
    WalkableQueue<Letter>::Cursor cursor(queue);
    EXPECT_EQ(cursor.Next()->name, 'a');
    EXPECT_EQ(cursor.Next()->name, 'b');
    Get('c').LeaveQueue();
    Get('a').LeaveQueue();
    queue.Add(Get('a'));
    EXPECT_EQ(cursor.Next()->name, 'd');
    EXPECT_EQ(cursor.Next()->name, 'e');
    EXPECT_EQ(cursor.Next(), nullptr);
    EXPECT_EQ(cursor.Next()->name, 'b');
}

}    // namespace
}    // namespace client
