#include "profiling/capture/WebGLGLRenderInfoProfile.h"
