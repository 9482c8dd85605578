#pragma once

#include "engine/input/Touch.h"
#include "engine/ui/UIBehaviour.h"

namespace engine {

/// Provides the touches of an `InputModule`. Derived classes can replace those of `Input`.
class InputSource : public UIBehaviour {
public:
    static void Describe();
    virtual bool IsTouchSupported() { return true; }
    virtual int GetTouchCount();
    virtual Touch GetTouch(int index);
};

}    // namespace engine
