#pragma once

namespace engine {}

/// All client classes are in this namespace, even those that scripts know by a longer name. Names of the engine need no
/// prefix in it. Headers of the client include this one first.
namespace client {
using namespace engine;
}
