#include "profiling/assets/WebGLAssetProfile.h"
