#include "profiling/assets/WebGLMemoryProfile.h"
