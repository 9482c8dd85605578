#include "profiling/timing/WebGLPowerProfile.h"
