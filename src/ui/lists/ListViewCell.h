#pragma once

#include "core/Client.h"
#include "engine/ui/controls/ListCellView.h"

namespace client {

/// An entry of a `ListScroller` that its data source knows how to fill again.
class ListViewCell final : public ListCellView {
public:
    using RefreshCell = Callback<void(), struct RefreshCellTag>;

    static void Describe();

    RefreshCell refreshCell;
    void RefreshCellView() override { refreshCell(); }
};

}    // namespace client
