#include "profiling/timing/WebGLSocketProfile.h"
