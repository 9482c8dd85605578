#pragma once

#include "core/native/SdkListener.h"

namespace client {

// Listeners that the phone's own code may be given. Nothing in the client hands them over; who does sets the callbacks
// first. All callbacks run on the main thread.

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

/// A dialog of the phone was answered.
class DialogManager {
public:
    struct DialogListener final : SdkListener {
        explicit DialogListener(Callback<void()> callback);
        const Callback<void()> callback;
    };
};

/// A picture was chosen: its file, and that of a smaller copy.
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
        Callback<void(bool status, const std::string& json)> CompleteDelegate;    // serves one result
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
