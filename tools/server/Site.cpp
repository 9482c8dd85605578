/*
 * Computes the answer to one HTTP request from the `Options`, the files in the served folder and
 * the uploads so far. `Respond` decodes the path and chooses: a POST brings a report or an upload,
 * a GET or HEAD fetches the query reply, an earlier upload or a plain file. Failures become status
 * codes in the `Answer`, and `note` carries what the log should add. Uploads go either to a folder
 * or to the map `uploads`, and `TakeUpload` and `GiveUpload` must agree on which. The map has no
 * lock, so calls of `Respond` must not overlap.
 */
#include "Site.h"

#include <nlohmann/json.hpp>

#include "AuditCode.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"

namespace server {
namespace {

using Json = nlohmann::ordered_json;

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    // Setting this bit turns 'A' to 'F' into 'a' to 'f' and leaves small letters alone.
    const char small = static_cast<char>(c | 0x20);
    return small >= 'a' && small <= 'f' ? small - 'a' + 10 : -1;
}

// Decodes in one pass, so "%2541" becomes "%41" and is not decoded again. An incomplete or invalid
// escape stays as it is. `isForm` also turns '+' into a space, which holds for form bodies but not
// for paths.
std::string Unescape(std::string_view text, bool isForm) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool isEscape = text[i] == '%' && i + 2 < text.size() && HexDigit(text[i + 1]) >= 0 && HexDigit(text[i + 2]) >= 0;
        if (isEscape) {
            result += static_cast<char>(HexDigit(text[i + 1]) * 16 + HexDigit(text[i + 2]));
            i += 2;
        } else {
            result += isForm && text[i] == '+' ? ' ' : text[i];
        }
    }
    return result;
}

/// The text between two marks, or nothing.
std::string_view Between(std::string_view text, std::string_view before, std::string_view after) {
    const std::size_t begin = text.find(before);
    if (begin == std::string_view::npos) return {};
    // If `after` is missing, `find` gives `npos` and the rest of the text is returned; only a
    // missing `before` gives an empty result.
    text.remove_prefix(begin + before.size());
    return text.substr(0, text.find(after));
}

/// The name contains text from players, so it may have slashes.
std::string FileNameOf(const std::string& name) { return engine::Replace(name, "/", "_"); }

/// Writes an upload. A report may continue the last one of its name, so that one is kept: as a.1.csv, the next as a.2.csv,
/// and so on.
bool Keep(const engine::Path& file, const std::string& content) {
    const auto last = engine::ReadFile(file);
    // The same content sent again leaves no extra older copy.
    if (last == content) return true;
    if (last) {
        engine::Path older = file;
        // `older` starts as the file itself, which exists, so at least one number is tried. The
        // loop ends at the first free name.
        for (int i = 1; std::filesystem::exists(older); ++i)
            older = engine::Path(file).replace_extension(std::to_string(i) + file.extension().string());
        std::error_code ignored;
        std::filesystem::rename(file, older, ignored);
    }
    return engine::WriteFile(file, content);
}

std::string_view TypeOf(std::string_view path) {
    if (path.ends_with(".txt")) return "text/plain; charset=utf-8";
    if (path.ends_with(".json")) return "application/json";
    return "application/octet-stream";
}

}    // namespace

// `options` is kept as a reference, so the caller's object must outlive the site.
Site::Site(const Options& options, std::string address, std::string secondAddress, int gamePort)
    : options(options), address(std::move(address)), secondAddress(std::move(secondAddress)), gamePort(gamePort) {}

Answer Site::Respond(const Request& request) {
    // The query is cut off before decoding, so that an escaped "%3F" stays part of the path.
    const std::string path = Unescape(std::string_view(request.target).substr(0, request.target.find('?')), false);
    if (!path.starts_with('/')) return {.status = 400};
    if (request.method == "POST") {
        if (path == "/profile/report") return TakeUpload(request);
        if (path == "/report") return {.type = "text/plain", .note = Unescape(request.body, true)};
        return {.status = 404};
    }
    if (request.method != "GET" && request.method != "HEAD") return {.status = 405};
    // `QueryReply` throws when `query.json` can't be parsed. Caught here, the mistake reaches both
    // the client and the log.
    try {
        if (path == "/query") return {.type = "application/json", .body = QueryReply()};
        if (path == "/audit" && !options.auditKey.empty())
            return {.type = "text/plain", .body = EncodeForAudit(QueryReply(), options.auditKey)};
    } catch (const Json::exception& error) {
        return {.status = 500, .type = "text/plain", .body = error.what(), .note = "query.json: " + std::string(error.what())};
    }
    if (path.starts_with("/json/")) return GiveUpload(path.substr(6));
    // Gets the decoded path, so an escaped ".." is already visible to `PathInside`. A path it
    // refuses ends in 404, like a file that can't be read.
    const auto file = engine::PathInside(engine::Path(options.folder) / "server", std::string_view(path).substr(1));
    auto content = file ? engine::ReadFile(*file) : std::nullopt;
    if (!content) return {.status = 404};
    return {.type = std::string(TypeOf(path)), .body = std::move(*content)};
}

std::string Site::QueryReply() const {
    const engine::Path folder = options.folder;
    const std::string version(engine::Trim(engine::ReadFile(folder / "server" / "version.txt").value_or("")));
    // Lists of name and value pairs become objects. The additional braces around the entry of
    // `server_list` make it an array with one object.
    Json reply = {
        {"ret", "ok"},
        {"param_list",
         {{"update_url", address},
          {"update_url2", secondAddress},
          {"report_url", address + "/report"},
          {"report_url2", address + "/report"},
          {"agent_id", "local"},
          {"client_ip", "127.0.0.1"},
          {"server_list", {{{"name", "First Isle"}, {"host", "127.0.0.1"}, {"port", gamePort}}}},
          {"switch_list", {{"update_package", false}, {"newui_audit_version", false}}}}},
        {"version_info", {{"assets_info", {{"version", version}}}, {"package_info", {{"version", "1.0.0"}}}}},
    };
    // Read for each reply, so edits work without a restart. Objects are merged member by member,
    // but an array such as `server_list` is replaced as a whole.
    if (const auto changes = engine::ReadFile(folder / "query.json")) reply.merge_patch(Json::parse(*changes));
    return reply.dump();
}

Answer Site::TakeUpload(const Request& request) {
    // A form with one file, as the client sends it.
    const std::string body = "\r\n" + request.body;
    const std::string boundary = "\r\n--" + engine::Replace(std::string(Between(request.type + ";", "boundary=", ";")), "\"", "");
    const std::string name(Between(Between(body, boundary, "\r\n\r\n"), "filename=\"", "\""));
    // The content lies between the first blank line and the last boundary, whose leading line
    // break is not part of it. For a file holding "hi", `end - begin` is 2. If the closing
    // boundary is missing, `rfind` finds the opening one, `end` is less than `begin`, and the form
    // is refused.
    const std::size_t begin = body.find("\r\n\r\n") + 4, end = body.rfind(boundary);
    if (name.empty() || end == std::string::npos || end < begin)
        return {.status = 400, .type = "text/plain", .body = "no file in the form"};
    std::string content = body.substr(begin, end - begin);
    if (!options.uploads.empty()) {
        const auto file = engine::PathInside(options.uploads, FileNameOf(name));
        if (!file || !Keep(*file, content)) return {.status = 500, .type = "text/plain", .body = "can't keep it"};
    }
    if (options.uploads.empty()) uploads[name] = std::move(content);
    // The size comes from the positions because `content` may have been moved into the map.
    return {.type = "text/plain", .body = "ok", .note = name + " " + std::to_string(end - begin)};
}

// Applies the same `FileNameOf` as the upload did, so a name with slashes finds its file. In
// memory the unchanged name is the key.
Answer Site::GiveUpload(const std::string& name) const {
    std::optional<std::string> content;
    if (!options.uploads.empty()) {
        // Reads the file again, because people edit the tables in this folder.
        if (const auto file = engine::PathInside(options.uploads, FileNameOf(name))) content = engine::ReadFile(*file);
    } else if (const auto upload = uploads.find(name); upload != uploads.end()) {
        content = upload->second;
    }
    if (!content) return {.status = 404};
    return {.type = std::string(TypeOf(name)), .body = std::move(*content)};
}

}    // namespace server
