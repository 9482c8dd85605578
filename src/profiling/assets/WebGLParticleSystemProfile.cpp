#include "profiling/assets/WebGLParticleSystemProfile.h"
