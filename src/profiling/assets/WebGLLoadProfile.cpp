#include "profiling/assets/WebGLLoadProfile.h"
