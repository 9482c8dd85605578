/*
 * Forgets the orders handed out by name when the game stops; `RefreshRenderOrder` deliberately
 * leaves objects unchanged.
 */
#include "ui/order/EffectOrderGroup.h"

namespace client {

void EffectOrderGroup::OnGameStop() {
    curOrder = 0;
    groupOrder.clear();
}

void EffectOrderGroup::RefreshRenderOrder(SceneObject&) {}

}    // namespace client
