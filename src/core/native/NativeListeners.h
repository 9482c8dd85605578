#pragma once

#include "core/native/SdkListener.h"

namespace client {

// Listeners for the phone's native code. The client does not register them. Set the callbacks of a listener before you
// register it. All callbacks run on the main thread.

/// The results of the voice chat.
class AudioVoice {
public:
    struct AudioVoiceListener final : SdkListener {
        AudioVoiceListener();
        Callback<void(const std::string& fileID, const std::string& str)> RecorderDelegate;
        Callback<void()> PlayEndDelegate;
        Callback<void(const std::string& ret, const std::string& msg)> ErrorDelegate;
        Callback<void(const std::string& fileID, const std::string& text)> SpeechToTextDelegate;
        Callback<void(bool isSuccess, const std::string& msg)> InitDelegate;
    };
    static inline const auto audioVoiceListener = std::make_shared<AudioVoiceListener>();
};

class AudioPlayer {
public:
    struct AudioPlayerListener final : SdkListener {
        AudioPlayerListener();
        Callback<void()> CompleteDelegate;
    };
    static inline const auto audioPlayerListener = std::make_shared<AudioPlayerListener>();
};

class AudioRecorder {
public:
    struct AudioRecorderListener final : SdkListener {
        AudioRecorderListener();
        Callback<void(bool status, std::int32_t error, const std::string& msg)> CompleteDelegate;
    };
    static inline const auto audioRecorderListener = std::make_shared<AudioRecorderListener>();
};

/// Called when the player answers a dialog of the phone.
class DialogManager {
public:
    struct DialogListener final : SdkListener {
        explicit DialogListener(Callback<void()> callback);
        const Callback<void()> callback;
    };
};

/// Gets the picture that the player has picked: its file, and the file of a smaller copy.
class ImagePicker {
public:
    using PickCallback = Callback<void(const std::string& pickedPath, const std::string& scaledPath)>;
    struct PickListener final : SdkListener {
        explicit PickListener(PickCallback callback);
        const PickCallback callback;
    };
};

class ImageTool {
public:
    struct ImageToolListener final : SdkListener {
        ImageToolListener();
        Callback<void(bool status, const std::string& json)> CompleteDelegate;    // removed after one result
    };
    static inline const auto imageToolListener = std::make_shared<ImageToolListener>();
};

class NetWorkState {
public:
    struct NetWorkStateReceiverListener final : SdkListener {
        NetWorkStateReceiverListener();
        Callback<void(std::int32_t state, const std::string& msg)> CompleteDelegate;
    };
    static inline std::int32_t curState = 0;
    static inline std::string curMsg;
    static inline const auto netWorkStateReceiverListener = std::make_shared<NetWorkStateReceiverListener>();
};

}    // namespace client
