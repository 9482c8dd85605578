/*
 * Turns a folder of sounds into an audio setting for the client and a set of files for the server.
 * The folder is listed recursively, all names are collected and checked for duplicates, and then
 * each file is decoded, joined with its further fields and listed under its name and checksum. A
 * folder without sounds adds no setting.
 */
#include "Sounds.h"

#include "audio/hosts/WebGLWXAudioSetting.h"
#include "engine/audio/AudioClip.h"
#include "engine/base/Text.h"
#include "formats/Packs.h"

namespace builder {
namespace {

using Setting = client::WebGLWXAudioSetting;

constexpr const char* mixerFileName = "mixers.json";

// Goes through subfolders too, and throws for a file that is neither a sound nor settings, so a
// misplaced file does not go unnoticed.
std::vector<Path> ListSounds(const Path& folder) {
    std::vector<Path> files;
    for (const Path& path : ListFolder(folder)) {
        // Removing the last extension of "click.wav.json" gives "click.wav", which has to exist:
        // settings without their sound are an error.
        const bool isSettings = path.filename() == mixerFileName ||
                                (path.extension() == ".json" && std::filesystem::exists(Path(path).replace_extension()));
        if (std::filesystem::is_directory(path)) {
            for (const Path& file : ListSounds(path)) files.push_back(file);
        } else if (EndingOf(path) == ".mp3" || EndingOf(path) == ".wav") {
            files.push_back(path);
        } else if (!isSettings) {
            throw SourceError(path, "an .mp3 or .wav file expected, or the fields of an existing one");
        }
    }
    return files;
}

}    // namespace

std::map<std::string, std::string> AddSounds(Content& content, const Path& folder) {
    std::map<std::string, std::string> downloads;
    const std::vector<Path> files = ListSounds(folder);
    if (files.empty()) return downloads;

    const Path mixerFile = folder / mixerFileName;
    const Json mixers = std::filesystem::exists(mixerFile) ? ReadJsonSource(mixerFile) : Json::object();
    Json mixerList = Json::array(), audioList = Json::array();
    for (const auto& [name, volume] : mixers.items()) mixerList.push_back({{"name", name}, {"volume", volume}});

    // The name has no extension and is in lower case: "Ui/Click.WAV" becomes "ui/click". Hence
    // "click.wav" and "click.mp3" in one folder collide.
    const auto pathOf = [&](const Path& file) {
        return engine::ToLower(Path(file).replace_extension().lexically_relative(folder).generic_string());
    };
    // All names are needed before the main loop, because a sound may refer to a lighter one that
    // comes later in the list.
    std::set<std::string> paths;
    for (const Path& file : files)
        if (!paths.insert(pathOf(file)).second) throw SourceError(file, "there is another sound of that name");
    for (const Path& file : files) {
        engine::FinishDestroys();    // frees the clip of the file before
        const std::string bytes = ReadSource(file);
        const engine::Ref<engine::AudioClip> clip = engine::AudioClip::Decode(bytes);
        if (!clip) throw SourceError(file, "WAV or MP3 with one or two channels expected, and not an empty one");
        Json record = ReadFieldsBeside(file);
        InSource(file.native() + ".json", [&] {
            // This record only serves to check the fields; the setting gets the JSON itself.
            // Errors name the settings file, not the sound.
            Setting::AudioCliptem fields;
            engine::ReadFields(&fields, engine::TypeOf<Setting::AudioCliptem>(), record, engine::NoReferences());
            if (!fields.mixerGroup.empty() && !mixers.contains(fields.mixerGroup))
                throw ContentError(".mixerGroup: mixers.json has no " + fields.mixerGroup);
            // The lighter sounds have to be given in the form of pathOf, in lower case and without
            // an ending.
            for (const std::string& lighter : {fields.lowQualityPath, fields.minQualityPath})
                if (!lighter.empty() && !paths.contains(lighter)) throw ContentError(": there is no sound " + lighter);
        });
        const std::string path = pathOf(file), md5 = Md5(bytes), extension = EndingOf(file);
        // Comes after the fields from the file, so the computed values replace any that were
        // written there by hand.
        record.update({{"path", path}, {"md5", md5}, {"ext", extension}, {"size", bytes.size()}, {"length", clip->length}});
        audioList.push_back(std::move(record));
        // With the checksum in its name, a changed sound gets a new address and can't be mistaken
        // for a cached older one.
        downloads["Assets/" + path + "_" + md5 + extension] = bytes;
    }
    content.Add("misc/bundle", {.name = "wxaudiosetting.asset",
                                .type = "WebGLWXAudioSetting",
                                .record = {{"mixerList", mixerList}, {"audioList", audioList}},
                                .blocks = {},
                                .file = mixerFile});
    return downloads;
}

}    // namespace builder
