#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/ui/controls/ListCellView.h"

namespace client {

/// A cell of a `ListScroller` with a callback that fills it again.
class ListViewCell final : public ListCellView {
public:
    using RefreshCell = Callback<void(), struct RefreshCellTag>;

    static void Describe();

    RefreshCell refreshCell;
    void RefreshCellView() override { refreshCell(); }
};

}    // namespace client
