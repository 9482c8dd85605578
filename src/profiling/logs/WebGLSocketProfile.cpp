#include "profiling/logs/WebGLSocketProfile.h"

#include "core/schedule/SRPTime.h"
#include "engine/base/OrderedMap.h"
#include "profiling/Cells.h"

namespace client {
namespace {

// Events of the connection count as messages with these ids.
enum : std::uint16_t { reqConnect = 65000, socketConnect, reqCloseSocket, socketClose, socketError };

}    // namespace

struct WebGLSocketProfile::Run {
    struct MsgItem {
        bool isSend = false;    // the direction of the first message with this id
        int count = 0;
        int byteSize = 0;    // of the largest
        std::int64_t totalByteSize = 0;
    };
    struct Event {
        std::uint16_t msgCode;
        float time;
        std::string text;
    };

    void Count(std::uint16_t msgCode, bool isSend, int byteSize) {
        MsgItem& item = msgDic[msgCode];
        if (item.count == 0) item.isSend = isSend;
        ++item.count;
        item.byteSize = std::max(item.byteSize, byteSize);
        item.totalByteSize += byteSize;
    }
    /// The details may contain text from the server, so `InCell` cleans them.
    template <class... Details>
    void AddEvent(std::uint16_t msgCode, bool isSend, std::string_view text, Details... details) {
        Count(msgCode, isSend, 0);
        events.push_back({msgCode, SRPTime::GetFrameTime(), Format(text, InCell(std::string(details))...)});
    }

    OrderedMap<std::uint16_t, MsgItem> msgDic;
    std::vector<Event> events;    // of the connection; messages are too many to list, so they are only counted
};
WebGLSocketProfile::Run WebGLSocketProfile::run;

void WebGLSocketProfile::OnSendMsg(std::uint16_t msgCode, int byteSize) { run.Count(msgCode, true, byteSize); }
void WebGLSocketProfile::OnReceiveMsg(std::uint16_t msgCode, int byteSize) { run.Count(msgCode, false, byteSize); }

void WebGLSocketProfile::OnReqConnect(std::string_view address) {
    run.AddEvent(reqConnect, true, "请求连接Socket: {0}", address);
}
void WebGLSocketProfile::OnSocketConnect(std::string_view address) {
    run.AddEvent(socketConnect, false, "连接Socket成功: {0}", address);
}
void WebGLSocketProfile::OnReqCloseSocket(std::string_view address, std::string_view reason) {
    run.AddEvent(reqCloseSocket, true, "主动断开Socket: {0} {1}", address, reason);
}
void WebGLSocketProfile::OnSocketClose(std::string_view address, std::string_view statusCode, std::string_view reason) {
    run.AddEvent(socketClose, false, "Socket已断开: {0}, {1}, {2}", address, statusCode, reason);
}
void WebGLSocketProfile::OnSocketError(std::string_view address, std::string_view error) {
    run.AddEvent(socketError, false, "Socket错误: {0}, {1}", address, error);
}

void WebGLSocketProfile::Stop(const ReportComplete& callback) {
    SetIsOpen(false);
    Report(lifeline.Tie([callback](bool, const std::string&) { ReportMsg(callback); }));
}

void WebGLSocketProfile::Report(const ReportComplete& callback) {
    std::string text = "Index, Type, Code, Time(s), Size(Kb)\n";
    int index = 0;
    for (const Run::Event& event : run.events)
        text += Format("{0}, {1}, {2}, {3:R}, {4:0.0}\n", index++, event.text, event.msgCode, event.time, 0.0f);
    UploadReport("socket.csv", text, "application/csv", callback);
}

void WebGLSocketProfile::ReportMsg(const ReportComplete& callback) {
    std::string text = "MsgCode, Type, Count, Size(kb), TotalSize(kb)\n";
    for (const auto& [msgCode, item] : run.msgDic)
        text += Format("{0}, {1}, {2}, {3:0.00}, {4:0.00}\n", msgCode, item.isSend ? "Send" : "R", item.count,
                       ToKb(item.byteSize), ToKb(item.totalByteSize));
    UploadReport("socketMsg.csv", text, "application/csv", callback);
}

void WebGLSocketProfile::OnGameStop() {
    SetIsOpen(false);
    run = {};
}

}    // namespace client
