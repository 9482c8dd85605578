#include "engine/bridge/StoredSettings.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <map>
#include <optional>
#include <set>
#include <variant>

#include <boost/crc.hpp>

#include "engine/base/Log.h"
#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

using StoredValue = std::variant<int, float, std::string>;
using StoredValues = std::map<std::string, StoredValue, std::less<>>;

StoredValues storedValues;
std::set<std::string, std::less<>> changedNames;    // set or deleted since the last `Save`
Path storedFile;
bool hasStoreFailed = false;    // at the last `Save`; repeated failures, as on a full disk, are logged once

// Each entry is one line: checksum, name, kind and value, separated by tabs. Names and texts may contain any character. Older
// files have no checksums. The checksum comes first: after the value, it would be lost when a wrong bit ends the line too early,
// and the rest would pass for an older entry.
constexpr std::string_view kinds[] = {"int", "float", "text"};

std::string EscapeLine(std::string_view text) {
    std::string out;
    for (const char c : text) {
        if (c == '\\')
            out += "\\\\";
        else if (c == '\n')
            out += "\\n";
        else if (c == '\t')
            out += "\\t";
        else
            out += c;
    }
    return out;
}

std::string UnescapeLine(std::string_view text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            out += text[i];
            continue;
        }
        const char escaped = text[++i];
        out += escaped == 'n' ? '\n' : escaped == 't' ? '\t' : escaped;
    }
    return out;
}

std::optional<StoredValue> ReadStored(std::string_view kind, std::string_view text) {
    if (kind == kinds[0]) return ParseNumber<int>(text);
    if (kind == kinds[1]) return ParseNumber<float>(text);
    if (kind == kinds[2]) return UnescapeLine(text);
    return std::nullopt;
}

std::string Checksum(std::string_view entry) {
    boost::crc_32_type checksum;
    checksum.process_bytes(entry.data(), entry.size());
    return Format("{0:x8}", checksum.checksum());
}

/// False when the line is damaged.
bool ReadLine(std::string_view line, StoredValues& values) {
    std::vector<std::string> parts = Split(line, '\t');
    if (parts.size() == 4) {
        if (parts[0] != Checksum(line.substr(parts[0].size() + 1))) return false;
        parts.erase(parts.begin());
    }
    const auto value = parts.size() == 3 ? ReadStored(parts[1], parts[2]) : std::nullopt;
    if (value) values.insert_or_assign(UnescapeLine(parts[0]), *value);
    return value.has_value();
}

/// Returns the number of damaged entries, which are skipped.
int ReadStoredFile(StoredValues& values) {
    const std::string content = ReadFile(storedFile).value_or("");
    int broken = 0;
    for (std::size_t start = 0; start < content.size();) {
        const std::size_t end = content.find('\n', start);
        const std::string_view line = std::string_view(content).substr(start, end - start);
        start = end == std::string::npos ? content.size() : end + 1;
        // A last line without a line feed may lack part of its value.
        if (end == std::string::npos || !ReadLine(line, values)) ++broken;
    }
    return broken;
}

/// While it exists, other clients wait before they lock the same folder. Does nothing where folders can't be locked.
struct FolderLock {
    explicit FolderLock(const Path& folder) : handle(::open(folder.c_str(), O_RDONLY | O_CLOEXEC)) { ::flock(handle, LOCK_EX); }
    FolderLock(const FolderLock&) = delete;
    ~FolderLock() { ::close(handle); }
    const int handle;
};

template <class T>
T GetStored(std::string_view name, T otherwise) {
    const auto found = storedValues.find(name);
    const T* value = found == storedValues.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : std::move(otherwise);
}

void SetStored(std::string_view name, StoredValue value) {
    storedValues.insert_or_assign(std::string(name), std::move(value));
    changedNames.emplace(name);
}

}    // namespace

void StoredSettings::Open(const Path& file) {
    storedFile = file;
    storedValues.clear();
    changedNames.clear();
    hasStoreFailed = false;
    const int broken = ReadStoredFile(storedValues);
    if (broken > 0) Log::Warning("[StoredSettings] {0} damaged entries in {1} were skipped", broken, file.string());
}

void StoredSettings::Save() {
    if (changedNames.empty() || storedFile.empty()) return;
    // Another client may have saved to the same file since. Keep what it has changed, also if it saves at this moment.
    // The lock is a folder of its own, as another program may lock the client's folder for as long as the client runs.
    const Path lockFolder = storedFile.native() + ".lock";
    std::error_code error;
    std::filesystem::create_directory(lockFolder, error);
    const FolderLock lock(lockFolder);
    StoredValues values;
    const int broken = ReadStoredFile(values);
    if (broken > 0 || values.empty()) values.insert(storedValues.begin(), storedValues.end());    // adds what the file has lost
    for (const std::string& name : changedNames) {
        values.erase(name);
        if (const auto own = storedValues.find(name); own != storedValues.end()) values.insert(*own);
    }
    std::string content;
    for (const auto& [name, value] : values) {
        const std::string text = std::visit(
            [](const auto& held) {
                if constexpr (std::is_same_v<decltype(held), const std::string&>)
                    return EscapeLine(held);
                else
                    return Format("{0:R}", held);
            },
            value);
        const std::string entry = EscapeLine(name) + '\t' + std::string(kinds[value.index()]) + '\t' + text;
        content += Checksum(entry) + '\t' + entry + '\n';
    }
    const bool isWritten = WriteFile(storedFile, content);
    if (isWritten) changedNames.clear();
    if (!isWritten && !hasStoreFailed) Log::Error("[StoredSettings] Cannot write {0}", storedFile.string());
    hasStoreFailed = !isWritten;
}

int StoredSettings::GetInt(std::string_view name, int otherwise) { return GetStored<int>(name, otherwise); }
float StoredSettings::GetFloat(std::string_view name, float otherwise) { return GetStored<float>(name, otherwise); }
std::string StoredSettings::GetString(std::string_view name, std::string_view otherwise) {
    return GetStored<std::string>(name, std::string(otherwise));
}

void StoredSettings::SetInt(std::string_view name, int value) { SetStored(name, value); }
void StoredSettings::SetFloat(std::string_view name, float value) { SetStored(name, value); }
void StoredSettings::SetString(std::string_view name, std::string_view value) { SetStored(name, std::string(value)); }

bool StoredSettings::Has(std::string_view name) { return storedValues.find(name) != storedValues.end(); }

void StoredSettings::Delete(std::string_view name) {
    const auto found = storedValues.find(name);
    if (found == storedValues.end()) return;
    storedValues.erase(found);
    changedNames.emplace(name);
}

void StoredSettings::DeleteAll() {
    for (const auto& [name, value] : storedValues) changedNames.insert(name);
    storedValues.clear();
}

}    // namespace engine
