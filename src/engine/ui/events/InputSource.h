#pragma once

#include "engine/input/Touch.h"
#include "engine/ui/UIBehaviour.h"

namespace engine {

/// Where an `InputModule` gets its touches from: `Input`, unless something derived from this stands in for it.
class InputSource : public UIBehaviour {
public:
    static void Describe();
    virtual bool IsTouchSupported() { return true; }
    virtual int GetTouchCount();
    virtual Touch GetTouch(int index);
};

}    // namespace engine
