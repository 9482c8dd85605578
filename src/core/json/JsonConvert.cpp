#include "core/json/JsonConvert.h"

#include <charconv>
#include <unordered_set>

#include "engine/base/Format.h"
#include "engine/base/Text.h"

namespace client {
namespace {

bool IsHex(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

bool IsWideBlank(char32_t c) {
    return c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F ||
           c == 0x205F || c == 0x3000;
}

// Limits the nesting: a reply from outside must not be able to use up the stack.
constexpr int deepest = 512;

// Objects with at least this many members find duplicate keys with a hash table.
constexpr std::size_t fewMembers = 16;

constexpr std::string_view wrongCharacter = "不能识别的字符“{0}”！";

}    // namespace

/// Each `Read` function starts after the character that identified the value, such as an opening quote.
class JsonConvert::Reader {
public:
    explicit Reader(std::string_view text) : text(text) {}

    JsonElement ReadRoot() {
        SkipBlanks();
        // Any character other than a bracket is taken for the opening brace of an object.
        return Take() == '[' ? JsonElement(ReadArray()) : JsonElement(ReadObject());
    }

private:
    [[noreturn]] void Fail(const std::string& message, std::size_t place) const {
        throw JsonAnalysisException(message, static_cast<int>(Utf16Length(text.substr(0, place))));
    }
    [[noreturn]] void FailCharacter(std::string_view message, std::size_t place) const {
        std::size_t end = place;
        NextCharacter(text, end);
        Fail(Format(message, text.substr(place, end - place)), place);
    }

    char Peek() const {
        if (position >= text.size()) Fail("未知的结尾！", text.size());
        return text[position];
    }
    char Take() {
        const char c = Peek();
        ++position;
        return c;
    }

    void SkipBlanks() {
        while (position < text.size()) {
            const char c = text[position];
            if (c == ' ' || (c >= '\t' && c <= '\r')) {
                ++position;
            } else if (c & 0x80) {
                std::size_t end = position;
                if (!IsWideBlank(NextCharacter(text, end))) return;
                position = end;
            } else {
                return;
            }
        }
    }

    JsonElement ReadElement() {
        const std::size_t start = position;
        const char c = Take();
        switch (c) {
            case '"':
                return std::string(ReadString());
            case '[':
                return ReadArray();
            case '{':
                return ReadObject();
            case 't':
                ReadLiteral("rue", "读取布尔值出错！");
                return true;
            case 'f':
                ReadLiteral("alse", "读取布尔值出错！");
                return false;
            case 'n':
                ReadLiteral("ull", "读取null出错！");
                return {};
            default:
                break;
        }
        if (c == '-' || IsDigit(c)) return ReadNumber(start);
        FailCharacter("未知Element“{0}”应该为【[、{{、\"、true、false、null】", start);
    }

    JsonArray ReadArray() {
        const Level level(*this);
        JsonArray array;
        for (;;) {
            SkipBlanks();
            if (Peek() == ']') {
                ++position;
                return array;
            }
            array.push_back(ReadElement());
            if (!HasMore(']')) return array;
        }
    }

    JsonObject ReadObject() {
        const Level level(*this);
        JsonObject object;
        std::unordered_set<std::string> keys;
        SkipBlanks();
        if (Peek() == '}') {
            ++position;
            return object;
        }
        do {
            SkipBlanks();
            if (Peek() != '"') FailCharacter("不能识别的字符“{0}”！应为“\"”", position);
            ++position;
            const std::string_view key = ReadString();
            if (IsKnown(object, keys, key)) Fail("已经添加键值：“" + std::string(key) + "”", position);
            SkipBlanks();
            if (Peek() != ':') FailCharacter(wrongCharacter, position);
            ++position;
            SkipBlanks();
            object.members.push_back({std::string(key), ReadElement()});
        } while (HasMore('}'));
        return object;
    }

    static bool IsKnown(const JsonObject& object, std::unordered_set<std::string>& keys, std::string_view key) {
        if (object.Count() < fewMembers) return object.ContainsKey(key);
        if (keys.empty())
            for (const JsonMember& member : object) keys.insert(member.key);
        return !keys.emplace(key).second;
    }

    /// Reads what follows an element: true for a comma, false for `end`, the closing bracket.
    bool HasMore(char end) {
        SkipBlanks();
        const std::size_t start = position;
        const char c = Take();
        if (c != ',' && c != end) FailCharacter(wrongCharacter, start);
        return c == ',';
    }

    /// The characters up to the closing quote, escapes included.
    std::string_view ReadString() {
        const std::size_t start = position;
        for (;;) {
            const char c = Peek();
            if (c == '"') return text.substr(start, position++ - start);
            if (c == '\n' || c == '\r') Fail("传入的JSON字符串内容中不允许有换行！", position);
            ++position;
            if (c != '\\') continue;
            if (position == text.size()) Fail("未知的结尾！", position - 1);
            if (text[position++] != 'u') continue;
            for (int i = 0; i < 4; ++i, ++position)
                if (!IsHex(Peek())) Fail("不是有效的Unicode字符！", position);
        }
    }

    void ReadLiteral(std::string_view rest, const char* message) {
        for (const char c : rest) {
            if (Peek() != c) Fail(message, position);
            ++position;
        }
    }

    double ReadNumber(std::size_t start) {
        while (position < text.size() && (IsDigit(text[position]) || text[position] == '.')) ++position;
        double number = 0;
        const char* const end = text.data() + position;
        const auto [rest, error] = std::from_chars(text.data() + start, end, number, std::chars_format::fixed);
        if (error != std::errc() || rest != end) Fail("不能识别的数字类型！", position);
        return number;
    }

    struct Level {
        explicit Level(Reader& reader) : reader(reader) {
            if (++reader.depth > deepest) reader.Fail("嵌套超过512层！", reader.position - 1);
        }
        ~Level() { --reader.depth; }
        Reader& reader;
    };

    std::string_view text;
    std::size_t position = 0;
    int depth = 0;
};

JsonElement JsonConvert::AnalysisJson(std::string_view text) { return Reader(text).ReadRoot(); }

}    // namespace client
