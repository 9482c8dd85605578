#include "profiling/assets/WebGLGoProfile.h"
