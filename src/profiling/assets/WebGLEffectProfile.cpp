#include "profiling/assets/WebGLEffectProfile.h"
