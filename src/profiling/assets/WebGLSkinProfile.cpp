#include "profiling/assets/WebGLSkinProfile.h"
