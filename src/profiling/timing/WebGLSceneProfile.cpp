#include "profiling/timing/WebGLSceneProfile.h"
