#pragma once

#include <utility>    // the coroutines of Boost 1.74 use it without including it

#include <boost/asio/io_context.hpp>

#include "core/Client.h"

namespace client {

/// The thread for all asynchronous work of sockets. It starts with the first socket and ends with the program. Results are passed
/// to the main thread through `SRPScheduler::PostTask`.
boost::asio::io_context& NetThread();

}    // namespace client
