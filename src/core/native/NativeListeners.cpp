/*
 * Connects events of the native side to the callbacks of the audio, dialog, image and network
 * classes. Each constructor names the native listener type and registers one handler per event.
 * The handlers mostly pass their arguments straight on; the image and network ones also convert,
 * clear or store something.
 */
#include "core/native/NativeListeners.h"

namespace client {

// Callbacks are read on the main thread, so a callback that is set while a result is on its way still gets it.

AudioVoice::AudioVoiceListener::AudioVoiceListener() : SdkListener("com.zolten.android.AudioVoiceListener") {
    // The handlers hold a bare pointer to the listener, so they are valid only as long as it
    // lives.
    OnMain("onRecorderCallback", [this](const std::string& fileID, const std::string& str) { RecorderDelegate(fileID, str); });
    OnMain("onPlayerCallback", [this] { PlayEndDelegate(); });
    OnMain("onErrorCallback", [this](const std::string& ret, const std::string& msg) { ErrorDelegate(ret, msg); });
    OnMain("onSpeechToTextCallback",
           [this](const std::string& fileID, const std::string& text) { SpeechToTextDelegate(fileID, text); });
    OnMain("onInitCallback", [this](bool isSuccess, const std::string& msg) { InitDelegate(isSuccess, msg); });
}

AudioPlayer::AudioPlayerListener::AudioPlayerListener() : SdkListener("com.zolten.android.AudioPlayerListener") {
    OnMain("onComplete", [this] { CompleteDelegate(); });
}

AudioRecorder::AudioRecorderListener::AudioRecorderListener() : SdkListener("com.zolten.android.AudioRecorderListener") {
    OnMain("onComplete",
           [this](bool status, std::int32_t error, const std::string& msg) { CompleteDelegate(status, error, msg); });
}

DialogManager::DialogListener::DialogListener(Callback<void()> callback)
    : SdkListener("com.zolten.android.DialogListener"), callback(std::move(callback)) {
    // Needs "this->", because the plain name means the constructor's parameter, which has already
    // been moved from.
    OnMain("onPick", [this] { this->callback(); });
}

ImagePicker::PickListener::PickListener(PickCallback callback)
    : SdkListener("com.zolten.android.ImagePickListener"), callback(std::move(callback)) {
    using Path = std::shared_ptr<NativeObject>;
    // Registered twice under one name, here for path objects and below for texts; both forms end
    // in the same callback.
    OnMain("onPick", [this](const Path& pickedPath, const Path& scaledPath) {
        // A missing path becomes an empty text, so the callback still gets two arguments.
        const auto text = [](const Path& path) { return path ? path->Call<std::string>("toString") : std::string(); };
        this->callback(text(pickedPath), text(scaledPath));
    });
    OnMain("onPick",
           [this](const std::string& pickedPath, const std::string& scaledPath) { this->callback(pickedPath, scaledPath); });
}

ImageTool::ImageToolListener::ImageToolListener() : SdkListener("com.zolten.android.CallBack") {
    // Serves one result per callback. The member is cleared before the call, so a callback that
    // sets a new one for the next job does not have it wiped afterwards.
    OnMain("onCallback",
           [this](bool status, const std::string& json) { std::exchange(CompleteDelegate, nullptr)(status, json); });
}

NetWorkState::NetWorkStateReceiverListener::NetWorkStateReceiverListener()
    : SdkListener("com.zolten.android.NetWorkStateReceiverListener") {
    OnMain("onComplete", [this](std::int32_t state, const std::string& msg) {
        // Stored before the callback runs, so that code called from it already reads the new
        // state.
        curState = state;
        curMsg = msg;
        CompleteDelegate(state, msg);
    });
}

}    // namespace client
