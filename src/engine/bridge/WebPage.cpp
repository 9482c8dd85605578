#include "engine/bridge/WebPage.h"

#include <SDL_misc.h>
#include <unistd.h>

namespace engine {

bool OpenWebPage(const std::string& url) {
    if (!url.starts_with("http://") && !url.starts_with("https://")) return false;
    // The browser must not inherit our connections: the server would see the player until the browser is closed.
    ::close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
    // SDL passes the URL on as a single argument, without a shell.
    return SDL_OpenURL(url.c_str()) == 0;
}

}    // namespace engine
