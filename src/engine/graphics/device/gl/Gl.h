#pragma once

// GL names stay inside this folder.
#include <GLES3/gl32.h>
