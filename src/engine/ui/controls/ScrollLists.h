#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Component.h"

// A second kind of lists, whose entries share a context. Scripts know the classes; no screen of ours uses them.
namespace engine::scrolling {

using EasingFunction = Callback<float(float), struct EasingFunctionTag>;

class Scroller final : public Component {};
class ScrollViewBase : public Component {};
class CellBase : public Component {};

class Context {};
class ScrollView : public ScrollViewBase {};
class Cell : public CellBase {};
class CommonScrollView final : public ScrollView {};
class CommonCell final : public Cell {};

void Describe();

}    // namespace engine::scrolling
