#include "profiling/timing/WebGLAutomatedProfile.h"
