#include "profiling/timing/WebGLCpuProfile.h"
