/*
 * Turns the words of the command line into an `Options` value and holds the matching help text.
 * `Parse` goes from left to right and gives up at the first word it can't use, with a message in
 * `error` and no options. The small readers above it check numbers and sizes.
 */
#include "engine/app/Options.h"

#include "engine/base/ParseNumber.h"

namespace engine {
namespace {

// On failure `value` keeps what it had, and only the result tells.
template <class T>
bool ReadNumber(std::string_view text, T& value) {
    const std::optional<T> number = ParseNumber<T>(text);
    value = number.value_or(value);
    return number.has_value();
}

// Splits at the first small x: "640x480" gives 640 and 480. Each side must be from 1 to 8192.
// `width` may already have changed when this returns false, which `Parse` never passes on.
bool ReadSize(std::string_view text, int& width, int& height) {
    const std::size_t cross = text.find('x');
    return cross != std::string_view::npos && ReadNumber(text.substr(0, cross), width) &&
           ReadNumber(text.substr(cross + 1), height) && width > 0 && height > 0 && width <= 8192 && height <= 8192;
}

}    // namespace

// Nothing ties this text to `Parse`, so a new option has to be added in both.
const char* Options::Usage() {
    return "    --setting FILE      the setting file: where the game is, and facts about the machine\n"
           "    --data DIR          the folder for saved files; a new folder means a new player\n"
           "    --headless          opens no window\n"
           "    --size WxH          the size of the picture in pixels\n"
           "    --input FILE        plays the input from a file, then quits\n"
           "    --frames N          quits after N frames\n"
           "    --step S            each frame takes S seconds of game time, at most 1\n"
           "    --screenshot FILE   saves the last frame as PNG\n"
           "    --trace FILE        saves what is drawn as text, one step a line\n"
           "    --sound FILE        saves the sound as WAV\n";
}

std::optional<Options> Options::Parse(int count, const char* const* words, std::string& error) {
    Options options;
    // Starts at 1 because the first word is the program's name. If an option is repeated, the last
    // one wins.
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        if (word == "--help" || word == "-h") {
            // Words after the help option are not looked at, but an error before it has already
            // ended the parse.
            options.isHelp = true;
            return options;
        }
        if (word == "--headless") {
            options.isHeadless = true;
            continue;
        }
        if (!word.starts_with("--")) {
            error = "unknown argument " + std::string(word);
            return std::nullopt;
        }
        // Moves `i` on, so the loop doesn't read the value as an option. The next word is taken
        // whatever it looks like; at the end of the line the value is empty.
        const std::string_view value = i + 1 < count ? words[++i] : "";
        // This is the whole test for options that take a file or folder; those with numbers
        // replace it with their own.
        bool isGood = !value.empty();
        if (word == "--frames")
            isGood = ReadNumber(value, options.frames) && options.frames > 0;
        else if (word == "--step")
            isGood = ReadNumber(value, options.step) && options.step > 0 && options.step <= 1;
        else if (word == "--size")
            isGood = ReadSize(value, options.width, options.height);
        else if (word == "--screenshot")
            options.screenshot = value;
        else if (word == "--trace")
            options.trace = value;
        else if (word == "--sound")
            options.sound = value;
        else if (word == "--data")
            options.data = value;
        else if (word == "--setting")
            options.setting = value;
        else if (word == "--input")
            options.input = value;
        else {
            error = "unknown option " + std::string(word);
            return std::nullopt;
        }
        if (!isGood) {
            // `--trace` as the last word gives "--trace needs a value", and `--frames 0` gives
            // "--frames can't be 0".
            error = value.empty() ? std::string(word) + " needs a value" : std::string(word) + " can't be " + std::string(value);
            return std::nullopt;
        }
    }
    return options;
}

}    // namespace engine
