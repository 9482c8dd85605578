/*
 * Runs one shared asio context on its own thread, which the first call of `NetThread` starts and
 * the destructor of a function static stops and joins.
 */
#include "net/NetThread.h"

#include <thread>

#include <boost/asio/executor_work_guard.hpp>

#include "engine/base/Log.h"

namespace client {
namespace {

struct RunningThread {
    // Never destroyed: a socket may live longer than the statics.
    boost::asio::io_context& context = *new boost::asio::io_context(1);
    // Keeps `run` from returning while there is no work.
    boost::asio::executor_work_guard<boost::asio::io_context::executor_type> guard{context.get_executor()};
    std::thread thread{[this] {
        // An exception from a handler leaves `run`, so it is entered again.
        while (!context.stopped()) {
            try {
                context.run();
            } catch (const std::exception& exception) {
                Log::Exception("Network thread", exception);
            }
        }
    }};

    ~RunningThread() {
        context.stop();
        thread.join();
    }
};

}    // namespace

boost::asio::io_context& NetThread() {
    static RunningThread running;
    return running.context;
}

}    // namespace client
