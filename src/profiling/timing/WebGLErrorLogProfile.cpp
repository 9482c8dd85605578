#include "profiling/timing/WebGLErrorLogProfile.h"
