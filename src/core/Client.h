#pragma once

namespace engine {}

/// All classes of the client stand in this one namespace, whatever full name the scripts know them by, and speak of
/// the engine's classes without its name. Headers of the client include this one first.
namespace client {
using namespace engine;
}
