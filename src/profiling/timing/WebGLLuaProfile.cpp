#include "profiling/timing/WebGLLuaProfile.h"
