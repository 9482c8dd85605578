/*
 * Drives an image loader with addresses of a local test server and with paths of files, and looks
 * at which picture is visible afterwards. A download runs in the background, so a test sets an
 * address, runs the posted main-thread work until few enough requests are open, and then runs a
 * frame for the loader to take the answer. A file on the device needs no such wait. Captured log
 * output shows which failures are silent and which one warns.
 */
#include "ui/controls/LoadRawImageURL.h"

#include <future>

#include "engine/base/MainThread.h"
#include "engine/ui/layout/AspectRatioFitter.h"
#include "engine/web/Web.h"
#include "support/CapturedLog.h"
#include "support/LoopbackServer.h"
#include "support/WaitUntil.h"
#include "ui/TemplateFixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::StartsWith;

const std::string pictures = SOURCE_DIR "/tests/gallery/bundles/gallery/";

class LoadRawImageURLTest : public TemplateFixture {
protected:
    LoadRawImageURLTest()
        : object(Show(R"({"rect": [0, 0, 40, 40], "components": [
              {"type": "RawImage"}, {"type": "AspectRatioFitter"},
              {"type": "LoadRawImageURL", "autoFitNativeSize": true, "autoUpdateAspectRatio": true}]})")),
          loader(*object.GetComponent<LoadRawImageURL>()),
          image(*object.GetComponent<RawImage>()) {}
    // A derived destructor runs ahead of its members and its base, so the web is stopped while the
    // log and the scene still exist.
    ~LoadRawImageURLTest() override { Web::Stop(); }

    // A failed assertion leaves just this helper, and the calling test goes on.
    void WaitForAnswers() {
        ASSERT_TRUE(WaitUntil([] { return Web::CountOpen() == 0; }, MainThread::RunPosted));
        RunFrame();    // the coroutine continues with the answer
    }
    /// The size of the visible picture; empty if there is none.
    std::string Shown() const {
        if (!image.IsEnabled() || !image.GetTexture()) return "";
        return Format("{0} x {1}", image.GetTexture()->GetWidth(), image.GetTexture()->GetHeight());
    }

    SceneObject& object;
    LoadRawImageURL& loader;
    RawImage& image;
    CapturedLog log;
};

TEST_F(LoadRawImageURLTest, OfTwoDownloadsTheLaterAddressWins) {
    EXPECT_FALSE(image.IsEnabled()) << "nothing is better than a white rectangle";
    // Declared ahead of the server, whose handler waits on it, and so destroyed after the server.
    std::promise<void> isLate;
    const std::shared_future<void> late = isLate.get_future().share();
    LoopbackServer server([&](const Exchange& exchange) {
        if (exchange.target == "/corner.png") late.wait();
        exchange.Answer(200, ReadFile(pictures + exchange.target.substr(1)).value());
        return true;
    });
    loader.SetURL(server.Url("/corner.png"));
    loader.SetURL(server.Url("/view.png"));
    // The same address again starts no further download: two are open, not three.
    loader.SetURL(server.Url("/view.png"));
    EXPECT_EQ(Web::CountOpen(), 2);
    // One open request means that "view.png" has been answered while "corner.png" is still held
    // back by its handler.
    ASSERT_TRUE(WaitUntil([] { return Web::CountOpen() == 1; }, MainThread::RunPosted));
    RunFrame();
    const std::string view = Shown();
    const Ref<Texture> expected = Texture::Load(ReadFile(pictures + "view.png").value());
    EXPECT_EQ(view, Format("{0} x {1}", expected->GetWidth(), expected->GetHeight()));
    EXPECT_EQ(image.GetTexture()->wrap, TextureWrap::Clamp);
    EXPECT_EQ(image.GetRectTransform()->GetSize(), Vector2(expected->GetWidth(), expected->GetHeight()));
    EXPECT_EQ(object.GetComponent<AspectRatioFitter>()->GetAspectRatio(),
              static_cast<float>(expected->GetWidth()) / static_cast<float>(expected->GetHeight()));
    // Lets the older download finish last. Its answer must not replace the newer picture.
    isLate.set_value();
    WaitForAnswers();
    EXPECT_EQ(Shown(), view);
    // An empty address leaves the visible picture alone.
    loader.SetURL("");
    EXPECT_EQ(Shown(), view);
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre());
}

TEST_F(LoadRawImageURLTest, AFileThatIsNoPictureHidesTheImage) {
    LoopbackServer server([&](const Exchange& exchange) {
        exchange.Answer(exchange.target == "/404" ? 404 : 200, "<html>rubbish</html>");
        return true;
    });
    for (const std::string& wrong :
         {server.Url("/404"), server.Url("/rubbish"), pictures + "none.png", pictures + "menu.template.json"}) {
        // A good picture comes first in each round, so an empty result is the work of the wrong
        // address and not left over from the round before.
        loader.SetURL(pictures + "view.png");
        EXPECT_NE(Shown(), "") << "a file of the device shows at once";
        loader.SetURL(wrong);
        WaitForAnswers();
        EXPECT_EQ(Shown(), "") << wrong;
        EXPECT_FALSE(image.GetTexture());
    }
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre());

    loader.SetURL(pictures + "view.png");
    const std::string view = Shown();
    // Here no server answers at all, unlike the 404 above. The old picture stays, and a single
    // warning is logged.
    loader.SetURL("http://127.0.0.1:1/nobody.png");
    WaitForAnswers();
    EXPECT_EQ(Shown(), view) << "without a network it stays as it is";
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre(StartsWith("Load image from url failed: ")));
}

TEST_F(LoadRawImageURLTest, TheImageMayBeDestroyedDuringTheDownload) {
    LoopbackServer server([&](const Exchange& exchange) {
        exchange.Answer(200, ReadFile(pictures + "view.png").value());
        return true;
    });
    loader.SetURL(server.Url());
    // From here on the fixture's references to the object, the loader and the image dangle.
    // WaitForAnswers uses none of them, but Shown would.
    DestroyNow(&object);
    WaitForAnswers();
    EXPECT_THAT(log.WarningsAndErrors(), ElementsAre());
}

}    // namespace
}    // namespace client
