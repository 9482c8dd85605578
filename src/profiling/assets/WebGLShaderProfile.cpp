#include "profiling/assets/WebGLShaderProfile.h"
