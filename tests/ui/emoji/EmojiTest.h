#pragma once

#include "assets/pools/PoolsTest.h"
#include "engine/ui/UIFixture.h"
#include "ui/emoji/EmojiText.h"
#include "ui/emoji/EmojiTexts.h"

namespace client {

/// A screen of 400 x 300 before a camera of its own, one unit a pixel, and an atlas of eight plain colours that can be
/// downloaded: four in a row. In the table "a" to "h" are one of them each, "A" is a big one, and "long" has three and goes
/// over the end of the lower row.
class EmojiTest : public UIFixture {
protected:
    explicit EmojiTest(bool isSilent = true);
    ~EmojiTest() override;

    EmojiText& AddText(const std::string& markup, Vector2 bottomLeft = {10, 200}, int fontSize = 20);
    /// What the start-up loader does.
    static void LoadSettings();
    void PublishAtlas();
    void LoadAtlas();

    static const std::array<Color32, 8> atlasColors;
    /// The services behind the UI, as after the start of the game.
    class Content final : public PoolsTest {
    public:
        void TestBody() override {}
        using DeliveryTest::log;
        using PoolsTest::Pass;
        using PoolsTest::Publish;
    };
    std::unique_ptr<Content> content = std::make_unique<Content>();
};

}    // namespace client
