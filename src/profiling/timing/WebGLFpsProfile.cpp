#include "profiling/timing/WebGLFpsProfile.h"
