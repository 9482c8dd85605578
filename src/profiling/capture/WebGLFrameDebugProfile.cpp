#include "profiling/capture/WebGLFrameDebugProfile.h"
