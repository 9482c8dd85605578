#include "profiling/assets/WebGLDownloadProfile.h"
