#pragma once

// Include it only in this folder, so that GL names stay here.
#include <GLES3/gl31.h>
