#include "audio/hosts/IAudioHandler.h"

#include "engine/object/Describe.h"

namespace client {

void IAudioHandler::Describe() {
    Description<IAudioHandler>("IAudioHandler").Base<Object>().Method("Seek", &IAudioHandler::Seek);
}

}    // namespace client
