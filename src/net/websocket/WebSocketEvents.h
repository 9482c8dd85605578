#pragma once

#include <cstdint>
#include <string>

#include "core/Client.h"
#include "engine/base/EnumInfo.h"

namespace client {

enum class CloseStatusCode : std::uint16_t {
    Unknown = 65534,
    Normal = 1000,
    Away = 1001,
    ProtocolError = 1002,
    UnsupportedData = 1003,
    Undefined = 1004,
    NoStatus = 1005,
    Abnormal = 1006,
    InvalidData = 1007,
    PolicyViolation = 1008,
    TooBig = 1009,
    MandatoryExtension = 1010,
    ServerError = 1011,
    TlsHandshakeFailure = 1015
};

enum class Opcode : std::uint8_t { Text = 1, Binary = 2, Close = 8 };

struct OpenEventArgs {};

struct CloseEventArgs {
    std::uint16_t Code = 0;
    std::string Reason;
    bool WasClean = false;

    /// `Unknown` for codes that are not in the enumeration.
    CloseStatusCode StatusCode() const {
        for (const auto& [name, value] : EnumOf<CloseStatusCode>().values)
            if (value == Code) return static_cast<CloseStatusCode>(Code);
        return CloseStatusCode::Unknown;
    }
};

struct ErrorEventArgs {
    std::string Message;
};

struct MessageEventArgs {
    client::Opcode Opcode = Opcode::Binary;
    std::string RawData;
};

}    // namespace client
