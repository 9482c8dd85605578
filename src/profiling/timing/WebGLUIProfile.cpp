#include "profiling/timing/WebGLUIProfile.h"
