#include "engine/bridge/WebPage.h"

#include <SDL_misc.h>

namespace engine {

bool OpenWebPage(const std::string& url) {
    // SDL passes the URL on as a single argument, without a shell.
    return (url.starts_with("http://") || url.starts_with("https://")) && SDL_OpenURL(url.c_str()) == 0;
}

}    // namespace engine
