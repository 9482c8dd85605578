#pragma once

#include <utility>    // the coroutines of Boost 1.74 use it without including it

#include <boost/asio/io_context.hpp>

#include "core/Client.h"

namespace client {

/// The thread on which all sockets work. It starts with the first of them and ends with the program. What it finds out
/// goes to the main thread through `SRPScheduler::PostTask`.
boost::asio::io_context& NetThread();

}    // namespace client
