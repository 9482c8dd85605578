#include "profiling/assets/WebGLABProfile.h"
