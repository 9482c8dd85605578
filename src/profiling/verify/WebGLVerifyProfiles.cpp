#include "profiling/verify/WebGLVerifyProfiles.h"
