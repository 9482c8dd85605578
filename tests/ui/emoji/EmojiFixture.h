#pragma once

#include "engine/ui/UIFixture.h"
#include "support/PoolsFixture.h"
#include "ui/emoji/EmojiText.h"
#include "ui/emoji/EmojiTexts.h"

namespace client {

/// A screen of 400 x 300 pixels with its own camera, and an emoji atlas that can be downloaded. The atlas has two rows of four
/// cells, each in a plain colour. The emojis "a" to "h" have one cell each, "A" is a big emoji, and "long" has three cells,
/// which begin in the lower row and continue in the upper one.
class EmojiFixture : public UIFixture {
protected:
    explicit EmojiFixture(bool isSilent = true);
    ~EmojiFixture() override;

    EmojiText& AddText(const std::string& markup, Vector2 bottomLeft = {10, 200}, int fontSize = 20);
    /// Loads the emoji table and the material, as the start-up loader does.
    static void LoadSettings();
    void PublishAtlas();
    void LoadAtlas();

    static const std::array<Color32, 8> atlasColors;
    /// The services behind the UI, as after the start of the game.
    class Content final : public PoolsFixture {
    public:
        void TestBody() override {}
        using DeliveryFixture::log;
        using PoolsFixture::Pass;
        using PoolsFixture::Publish;
    };
    std::unique_ptr<Content> content = std::make_unique<Content>();
};

}    // namespace client
