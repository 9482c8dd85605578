#include "net/DescribeNet.h"

#include "net/NetClient.h"
#include "net/WebGLSocketNetClient.h"
#include "net/websocket/WebSocketManager.h"
#include "net/websocket/WebSocketNetClient.h"

namespace client {

void DescribeNet() {
    BaseNetClient::Describe();
    NetClient::Describe();
    WebGLSocketNetClient::Describe();
    WebSocketManager::Describe();
    WebSocketNetClient::Describe();
    DescribeEnum<CloseStatusCode>("CloseStatusCode", {{"Unknown", CloseStatusCode::Unknown},
                                                      {"Normal", CloseStatusCode::Normal},
                                                      {"Away", CloseStatusCode::Away},
                                                      {"ProtocolError", CloseStatusCode::ProtocolError},
                                                      {"UnsupportedData", CloseStatusCode::UnsupportedData},
                                                      {"Undefined", CloseStatusCode::Undefined},
                                                      {"NoStatus", CloseStatusCode::NoStatus},
                                                      {"Abnormal", CloseStatusCode::Abnormal},
                                                      {"InvalidData", CloseStatusCode::InvalidData},
                                                      {"PolicyViolation", CloseStatusCode::PolicyViolation},
                                                      {"TooBig", CloseStatusCode::TooBig},
                                                      {"MandatoryExtension", CloseStatusCode::MandatoryExtension},
                                                      {"ServerError", CloseStatusCode::ServerError},
                                                      {"TlsHandshakeFailure", CloseStatusCode::TlsHandshakeFailure}});
}

}    // namespace client
