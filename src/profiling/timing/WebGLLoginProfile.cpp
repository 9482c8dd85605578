#include "profiling/timing/WebGLLoginProfile.h"
